import type { CanvasNode, JobRecord } from '#shared'
import { nodeById, useCanvas } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { losesResults, resultOf, withResults } from '../generation/results'
import { followResult, isRunning, spawnResult } from '../generation/runs'
import { kindOfResult, kindOfType } from '../kinds/nodeKinds'
import { textsOf, withData } from '../nodeFields'
import { upstreamAssetOf } from '../references/upstreamAssets'

/** A film takes the place of the one before, so that all that is wired behind that gets it; else a new node shows it. */
export function landComposite(nodeId: string, job: JobRecord): void {
	const node = nodeById(nodeId)
	const kind = kindOfResult(job)
	if (!node || !kind) return
	const result = resultOf(job)
	const made = textsOf(node.data?.made)
	const changes = { skipped: job.result?.skipped, made: [...result.assetUrls, ...made] }
	amendNode(nodeId, (now) => ({ ...now, ...withData(now, changes) }))
	const shown = resultNodes(node, made).find((target) => kindOfType(target.type) === kind)
	if (!shown) {
		void spawnResult(node, kind, result)
		return
	}
	amendNode(shown.id, (now) => withResults(now, result))
	void followResult(nodeId, shown.id)
}

/** The nodes that this one leads to and that still show what it has made, as far as they keep that beside a new result. */
function resultNodes({ id }: CanvasNode, made: readonly string[]): CanvasNode[] {
	const { nodes, edges } = useCanvas.getState()
	const targets = new Set(edges.filter(({ sourceId }) => sourceId === id).map(({ targetId }) => targetId))
	return nodes.filter(
		(node) =>
			targets.has(node.id) &&
			made.includes(upstreamAssetOf(node)?.assetUrl ?? '') &&
			!isRunning(node) &&
			!losesResults(node),
	)
}
