import type { CanvasPlan, PlannedOp } from '#shared'
import { translateStored } from '../../../core/locale'
import { applyCanvasOps } from '../../ops/applyCanvasOps'
import { nodeById, setBoard, useCanvas } from '../../store'
import { saveCanvasNow } from '../documentLife'
import { playSound, showToast } from '../feedback'
import { amendNode, edit } from '../steps'
import { layerForNewNodes } from './place'

/** Have people deleted all that a plan was to change? */
export const isMoot = (ops: PlannedOp[]): boolean =>
	ops.every((op) => (op.op === 'update_node' || op.op === 'move_node') && !nodeById(op.id))

/** Carries out on the open canvas what an agent proposed and somebody agreed to. Says whether there was anything to do. */
export function applyPlan({ ops, summary, system, jobIds = [] }: Omit<CanvasPlan, 'planId' | 'canvasId'>): boolean {
	const isForGone = !system && isMoot(ops)
	if (system) for (const op of ops) amendByOp(op)
	else {
		const changed = applyCanvasOps(useCanvas.getState(), ops, { layerId: layerForNewNodes() })
		// There is nothing to undo, but the agent hears how it ended once this is saved.
		if (isForGone) setBoard(changed)
		else edit(changed)
	}
	// The plan is known nowhere else any more.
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
 * A generation that waited for others has begun, and may have ended by now. Nobody decided on that, so nobody undoes it.
 */
function amendByOp(op: PlannedOp): void {
	if (op.op !== 'update_node') return
	amendNode(op.id, (node) => {
		const isStillWaiting = node.data?.status === 'waiting-upstream' && node.data.jobId === op.patch.data?.jobId
		return isStillWaiting ? { ...node, data: { ...node.data, ...op.patch.data } } : node
	})
}
