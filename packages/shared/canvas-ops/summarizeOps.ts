import type { CanvasOp } from './canvasOp'
import type { PlannedOp } from './planOps'

export interface OpsSummary {
	added: number
	updated: number
	deleted: number
	edgesAdded: number
	edgesDeleted: number
	relayout: boolean
}

/** Sums up a planned batch. Changes to nodes that the batch itself adds don't count as updates. */
export function summarizeOps(ops: readonly PlannedOp[]): OpsSummary {
	const count = (kind: CanvasOp['op']) => ops.filter(({ op }) => op === kind).length
	const added = new Set(ops.flatMap((op) => (op.op === 'add_node' ? [op.id] : [])))
	const changed = ops.flatMap((op) => (op.op === 'update_node' || op.op === 'move_node' ? [op.id] : []))
	return {
		added: added.size,
		updated: new Set(changed.filter((id) => !added.has(id))).size,
		deleted: count('delete_node'),
		edgesAdded: count('add_edge'),
		edgesDeleted: count('delete_edge'),
		relayout: count('layout') > 0,
	}
}
