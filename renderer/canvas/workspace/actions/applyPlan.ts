import type { CanvasPlan, PlannedOp } from '#shared'
import { translateStored } from '../../../core/locale'
import { applyCanvasOps } from '../../ops/applyCanvasOps'
import { nodeById, setBoard, useCanvas } from '../../store'
import { saveCanvasNow } from '../documentLife'
import { playSound, showToast } from '../feedback'
import { amendNode, edit } from '../steps'
import { layerForNewNodes } from './place'

/** Whether a plan has nothing to do, because it only changes nodes that were deleted. */
export const isMoot = (ops: PlannedOp[]): boolean =>
	ops.every((op) => (op.op === 'update_node' || op.op === 'move_node') && !nodeById(op.id))

/**
 * Applies a confirmed plan, or one of the app itself, to the open canvas. Returns `false` if a confirmed plan has
 * nothing to do, see `isMoot`.
 */
export function applyPlan({ ops, summary, system, jobIds = [] }: Omit<CanvasPlan, 'planId' | 'canvasId'>): boolean {
	const isForGone = !system && isMoot(ops)
	if (system) for (const op of ops) amendByOp(op)
	else {
		const changed = applyCanvasOps(useCanvas.getState(), ops, { layerId: layerForNewNodes() })
		// No undo step, because no node changes. But the save that follows lets the agent hear how the plan has ended.
		if (isForGone) setBoard(changed)
		else edit(changed)
	}
	// Saved at once, because a plan that generates nothing is stored nowhere else.
	void saveCanvasNow()
	if (isForGone) {
		showToast(translateStored(jobIds.length > 0 ? 'canvas.toast.madeForGone' : 'canvas.toast.planForGone'), 'warning')
		return false
	}
	showToast(summary || translateStored('canvas.toast.agentApplied'), 'success')
	playSound('generate')
	return true
}

/**
 * Shows in a node that its generation has started after waiting for others. The node stays as it is if the generation
 * has ended by now. This is no undo step, because the user didn't do it.
 */
function amendByOp(op: PlannedOp): void {
	if (op.op !== 'update_node') return
	amendNode(op.id, (node) => {
		const isStillWaiting = node.data?.status === 'waiting-upstream' && node.data.jobId === op.patch.data?.jobId
		return isStillWaiting ? { ...node, data: { ...node.data, ...op.patch.data } } : node
	})
}
