import { isBuiltinType, type NodeData, oneCell, textOf, textsOf } from '#shared'
import { MAKES_BESIDE } from '../connections/wires'
import type { MacroNode, MacroTemplate } from './macroTemplate'

type Piece = Pick<MacroTemplate, 'nodes' | 'edges'>

/** The types of the new nodes that each of these types puts its results into. */
const BESIDE: Record<string, readonly string[] | undefined> = {
	...MAKES_BESIDE,
	model3d: ['model3d', 'video'],
	style: ['image'],
}

/**
 * Removes what was generated. Nodes with a prompt lose their results, and nodes that only hold another node's result
 * are dropped. The wires of a dropped node then start from the node that made the result.
 */
export function withoutMade({ nodes, edges }: Piece): Piece {
	const byId = new Map(nodes.map((node) => [node.tempId, node]))
	const makers = new Map<string, string>()
	for (const { sourceTempId, targetTempId } of edges) {
		const [maker, result] = [byId.get(sourceTempId), byId.get(targetTempId)]
		if (!maker || !result || !BESIDE[maker.type]?.includes(result.type)) continue
		if (isOnlyResult(result) && !isOnlyResult(maker)) makers.set(targetTempId, sourceTempId)
	}
	const wires = new Set(edges.map(({ sourceTempId, targetTempId }) => `${sourceTempId} ${targetTempId}`))
	const wiredAnew = edges.flatMap((edge) => {
		const { sourceTempId, targetTempId } = edge
		const maker = makers.get(sourceTempId)
		if (makers.has(targetTempId) || maker === targetTempId) return []
		if (maker === undefined) return [edge]
		const wire = `${maker} ${targetTempId}`
		const isThere = wires.has(wire)
		wires.add(wire)
		return isThere ? [] : [{ ...edge, sourceTempId: maker }]
	})
	return { nodes: nodes.filter(({ tempId }) => !makers.has(tempId)).map(withoutResults), edges: wiredAnew }
}

const KINDS = ['image', 'video', 'audio'] as const

/** Says whether a node only holds another node's result: it has a file, but no prompt and no upload by the user. */
const isOnlyResult = ({ data = {} }: MacroNode): boolean =>
	(textsOf(data.assetUrls).length > 0 || Boolean(data.fileId)) &&
	!textOf(data.prompt) &&
	!data.modelName &&
	KINDS.every((kind) => !data[`${kind}FileId`])

/** The files in these nodes weren't generated there, so they stay. */
const HOLDERS = new Set(['prompt', 'note', 'script', 'asset_library', 'uploadAsset', 'publish'])

function withoutResults(node: MacroNode): MacroNode {
	const { made, skipped, ...data }: NodeData = node.data ?? {}
	// Only a 3-D model that the user has uploaded has a `modelName`, so the model isn't a result.
	if (!textOf(data.prompt) || HOLDERS.has(node.type) || data.modelName) return withoutMaker({ ...node, data })
	const { assetUrl, assetUrls, fileId, fileIds, imageUrl, imageAssetUrl, imagePath, videoUrl, audioUrl, ...rest } = data
	const { modelUrl, posterUrl, clipNames, clipIndex, expanded, spoken, ...asked } = rest
	const own = ownFile(data)
	const kept = { ...asked, ...own, ...(own.audioUrl !== undefined && { spoken: replacedSpeech(data) }) }
	return withoutMaker({ ...node, ...(expanded === true && oneCell(node)), data: kept })
}

/**
 * Removes the provider and the model that made the results, so that the node gets the model of new nodes. Plugins'
 * nodes keep both, because these fields hold the user's choice there.
 */
function withoutMaker(node: MacroNode): MacroNode {
	if (!isBuiltinType(node.type)) return node
	const { model, providerId, ...data } = node.data ?? {}
	return { ...node, data }
}

/**
 * The speech that the user's own recording has replaced. The recording counts as a spoken line because of it. Nodes of
 * earlier releases lack `spoken`, and only their model tells that they have spoken.
 */
const replacedSpeech = ({ spoken, model, prompt, voice, speed }: NodeData): NodeData['spoken'] =>
	spoken ?? (textOf(model) && { text: prompt, voice, speed })

/** The file that the user has put into the node, without the results that were generated since. */
function ownFile(data: NodeData): NodeData {
	const [urls, ids] = [textsOf(data.assetUrls), textsOf(data.fileIds)]
	for (const kind of KINDS) {
		const id = textOf(data[`${kind}FileId`])
		const url = urls.length > 0 ? urls[ids.indexOf(id ?? '')] : data[`${kind}Url`]
		if (id && url)
			return { [`${kind}Url`]: url, ...(urls.length > 0 ? { assetUrls: [url], fileIds: [id] } : { fileId: id }) }
	}
	return {}
}
