/*
 * Turns untrusted input into either a plan or a list of errors in the planner's own format,
 * without throwing on a malformed batch.
 */
import { newUuid } from '../utils'
import { CanvasOpBatch } from './canvasOp'
import { type BoardIdSets, type PlanOpsResult, planOps } from './planOps'

/** Reads a batch from outside and plans it against a board. */
export function checkCanvasOps(batch: unknown, board: BoardIdSets): PlanOpsResult {
	const read = CanvasOpBatch.safeParse(batch)
	if (read.success) return planOps(read.data, board, newUuid)
	// The path `[1, 'node', 'type']` gives index 1 and a message starting with `1.node.type: `.
	// One op may yield several errors.
	const errors = read.error.issues.map(({ path, message }) => ({
		index: typeof path[0] === 'number' ? path[0] : -1,
		code: 'malformed' as const,
		message: `${path.join('.') || '<batch>'}: ${message}`,
	}))
	return { ok: false, errors }
}
