import type { CanvasNode, JobRecord } from '#shared'
import { nodeById, useCanvas } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { translateStored } from '../../core/locale'
import { arrive } from '../generation/arrive'
import { losesResults, resultOf, withResults } from '../generation/results'
import { isRunning, revealResult, spawnResult } from '../generation/runs'
import type { NodeKind } from '../kinds/nodeKind'
import { kindOfResult, kindOfType } from '../kinds/nodeKinds'
import { textsOf, withData } from '../nodeFields'
import { upstreamAssetOf, type WiredNodes } from '../references/upstreamAssets'

/**
 * Puts a result into the node from `findShown`, which shows an earlier result of the composite. The nodes that use that
 * node's file then get the new one. If there is no such node, a new one is added.
 */
export function landComposite(nodeId: string, job: JobRecord): void {
	const node = nodeById(nodeId)
	const kind = kindOfResult(job)
	if (!node || !kind) return
	const result = resultOf(job)
	const shown = findShown(node, kind)
	const made = [...result.assetUrls, ...textsOf(node.data?.made)]
	amendNode(nodeId, (now) => ({ ...now, ...withData(now, { skipped: job.result?.skipped, made }) }))
	if (!shown) {
		// The node's name is also suggested as the file name when the user saves the file.
		const name = node.name || translateStored(kind.id === 'video' ? 'composite.film' : 'composite.picture')
		void spawnResult(node, kind, result, name)
		return
	}
	void arrive(shown.id, () => {
		amendNode(shown.id, (now) => withResults(now, result))
		return revealResult(nodeId, shown.id)
	})
}

/** An idle connected node that still shows an earlier result, and that would keep this result beside the new one. */
function findShown(composite: CanvasNode, kind: NodeKind): CanvasNode | undefined {
	const board = useCanvas.getState()
	return board.nodes.find(
		(node) =>
			kindOfType(node.type) === kind && showsMadeBy(composite, node, board) && !isRunning(node) && !losesResults(node),
	)
}

const showsMadeBy = ({ id, data }: CanvasNode, node: CanvasNode, { edges }: WiredNodes): boolean =>
	textsOf(data?.made).includes(upstreamAssetOf(node)?.assetUrl ?? '') &&
	edges.some(({ sourceId, targetId }) => sourceId === id && targetId === node.id)

/** Picks the nodes whose film or picture a composite is making anew. Their own `status` doesn't tell that. */
export function nodesBeingRejoined(shown: readonly CanvasNode[], board: WiredNodes): CanvasNode[] {
	const atWork = board.nodes.filter((node) => node.type === 'video_composite' && isRunning(node))
	return shown.filter((node) =>
		atWork.some((composite) => {
			const kind = composite.data?.mode === 'concat' ? 'video' : 'image'
			return kindOfType(node.type).id === kind && showsMadeBy(composite, node, board)
		}),
	)
}
