import type { CanvasOp } from './canvasOp'

export interface OpsSummary {
	added: number
	updated: number
	deleted: number
	edgesAdded: number
	edgesDeleted: number
	relayout: boolean
}

/** Counts what a batch, planned or not, does to a board. */
export function summarizeOps(ops: readonly { op: CanvasOp['op'] }[]): OpsSummary {
	const count = (...kinds: CanvasOp['op'][]) => ops.filter(({ op }) => kinds.includes(op)).length
	return {
		added: count('add_node'),
		updated: count('update_node', 'move_node'),
		deleted: count('delete_node'),
		edgesAdded: count('add_edge'),
		edgesDeleted: count('delete_edge'),
		relayout: count('layout') > 0,
	}
}
