import { type JobRecord, newNodeId, pickLayerForNodes, textsOf } from '#shared'
import { createNode } from '../../canvas/registry/nodeRegistry'
import { normalizeNode } from '../../canvas/schemas/normalizeNode'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { createSharedBoard } from '../../frame/windows/sharedBoard'
import { registerNodes } from '../../nodes'
import { resultData, resultOf } from '../../nodes/generation/results'
import { inResultShape } from '../../nodes/generation/takeResultShape'
import { generationOf, kindOfResult, nodeKind } from '../../nodes/kinds/nodeKinds'
import { placeTogether } from '../placeTogether'

const FIRST_PLACE = { x: 200, y: 200 }

/** Adds a new node to the open canvas for one of the files that a job has made, and shows the node there. */
export async function putOnCanvas(job: JobRecord, url: string): Promise<void> {
	registerNodes()
	const maker = kindOfResult(job)
	if (!maker) return
	const beside = generationOf(maker)?.beside
	const kind = beside ? nodeKind(beside.kind) : maker
	const { assetUrls, fileIds, ...result } = resultOf(job)
	const made = { ...result, assetUrls: [url], fileIds: textsOf([fileIds[assetUrls.indexOf(url)]]) }

	const template = createNode(kind.types[0]!, newNodeId(), FIRST_PLACE)
	const data = { ...template.data, ...resultData(kind, {}, { ...made, error: undefined }) }
	const node = await inResultShape(normalizeNode({ ...template, name: beside && translateStored(beside.name), data }))
	// The board is only loaded now. If this window followed it, each change on the canvas would load it again.
	const isSaved = await createSharedBoard().commit((board) => {
		const layerId = pickLayerForNodes(board.activeLayerId, board.layers)
		return { ...board, nodes: [...board.nodes, ...placeTogether([{ ...node, layerId }], board.nodes)] }
	})
	if (isSaved) await ipcClient.canvas.focusNode.invoke({ nodeId: node.id }).catch(() => {})
}
