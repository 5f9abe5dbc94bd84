import type { CanvasNode, JobRecord } from '#shared'
import { nodeById, useCanvas } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { translateStored } from '../../core/locale'
import { arrive } from '../generation/arrive'
import { losesResults, resultOf, withResults } from '../generation/results'
import { followResult, isRunning, spawnResult } from '../generation/runs'
import type { NodeKind } from '../kinds/nodeKind'
import { kindOfResult, kindOfType } from '../kinds/nodeKinds'
import { textsOf, withData } from '../nodeFields'
import { upstreamAssetOf } from '../references/upstreamAssets'

/** A film takes the place of the one before, so that all that is wired behind that gets it; else a new node shows it. */
export function landComposite(nodeId: string, job: JobRecord): void {
	const node = nodeById(nodeId)
	const kind = kindOfResult(job)
	if (!node || !kind) return
	const result = resultOf(job)
	const shown = findShown(node, kind)
	const made = [...result.assetUrls, ...textsOf(node.data?.made)]
	amendNode(nodeId, (now) => ({ ...now, ...withData(now, { skipped: job.result?.skipped, made }) }))
	if (!shown) {
		// The file that people save is called after it.
		const name = node.name || translateStored(kind.id === 'video' ? 'composite.film' : 'composite.picture')
		void spawnResult(node, kind, result, name)
		return
	}
	void arrive(shown.id, () => {
		amendNode(shown.id, (now) => withResults(now, result))
		return followResult(nodeId, shown.id)
	})
}

/** The node that this one leads to and that still shows what it has made, if it keeps that beside a new result. */
function findShown({ id, data }: CanvasNode, kind: NodeKind): CanvasNode | undefined {
	const { nodes, edges } = useCanvas.getState()
	const made = textsOf(data?.made)
	return nodes.find(
		(node) =>
			kindOfType(node.type) === kind &&
			made.includes(upstreamAssetOf(node)?.assetUrl ?? '') &&
			edges.some(({ sourceId, targetId }) => sourceId === id && targetId === node.id) &&
			!isRunning(node) &&
			!losesResults(node),
	)
}
