/*
 * Cuts the batch at its layouts and applies each stretch between them as one edit, so a grid
 * arranges the nodes added before it and not those added after. For add, add, layout, add, that is
 * an edit of 0 and 1, the layout, then an edit of 3.
 */
import type { PlannedOp } from '#shared'
import { canvasHostApi } from '../../canvas/host-api/canvasHostApi'
import { applyCanvasOps } from '../../canvas/ops/applyCanvasOps'
import { useCanvas } from '../../canvas/store'
import { layerForNewNodes } from '../../canvas/workspace/actions/place'
import { edit } from '../../canvas/workspace/steps'

/** Applies checked changes to the open board. Layouts other than `grid` are skipped. */
export function applyPlannedOps(ops: readonly PlannedOp[]): void {
	const isLayout = ({ op }: PlannedOp) => op === 'layout'
	for (let start = 0; start < ops.length; ) {
		const layout = ops.findIndex((op, index) => index >= start && isLayout(op))
		const end = layout === -1 ? ops.length : layout
		// The state is read anew for each stretch, because the one before has changed the board.
		if (end > start) edit(applyCanvasOps(useCanvas.getState(), ops.slice(start, end), { layerId: layerForNewNodes() }))
		const op = ops[end]
		if (op?.op === 'layout' && op.kind === 'grid') canvasHostApi.executeAutoLayout('grid')
		start = end + 1
	}
}
