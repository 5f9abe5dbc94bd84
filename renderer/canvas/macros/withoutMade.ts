import { type NodeData, oneCell, textOf, textsOf } from '#shared'
import { MAKES_BESIDE } from '../connections/wires'
import type { MacroNode, MacroTemplate } from './macroTemplate'

type Piece = Pick<MacroTemplate, 'nodes' | 'edges'>

/** Who puts something beside itself, into nodes of these types. */
const BESIDE: Record<string, readonly string[] | undefined> = {
	...MAKES_BESIDE,
	model3d: ['model3d', 'video'],
	style: ['image'],
}

/**
 * As it was before anything was made: nodes with a prompt lose their results, and results beside their makers are gone.
 * What these led to is led to by the makers, which make it anew.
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

/** It was neither asked for in words nor put there by people. */
const isOnlyResult = ({ data = {} }: MacroNode): boolean =>
	(textsOf(data.assetUrls).length > 0 || Boolean(data.fileId)) &&
	!textOf(data.prompt) &&
	!data.modelName &&
	KINDS.every((kind) => !data[`${kind}FileId`])

/** What these hold is never made by them. */
const HOLDERS = new Set(['prompt', 'note', 'script', 'asset_library', 'uploadAsset', 'publish'])

function withoutResults(node: MacroNode): MacroNode {
	const { made, skipped, ...data }: NodeData = node.data ?? {}
	// Only a model that people have put there has a name.
	if (!textOf(data.prompt) || HOLDERS.has(node.type) || data.modelName) return { ...node, data }
	const { assetUrl, assetUrls, fileId, fileIds, imageUrl, imageAssetUrl, imagePath, videoUrl, audioUrl, ...rest } = data
	const { modelUrl, posterUrl, clipNames, clipIndex, expanded, spoken, ...asked } = rest
	return { ...node, ...(expanded === true && oneCell(node)), data: { ...asked, ...ownFile(data) } }
}

/** The file that people have put into the node, among all that it has made since. */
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
