import { useCanvas } from '../../canvas/store'
import { uncoverNode } from '../../canvas/view/camera'

/** Players keep their clicks from the canvas, but whoever uses one works on its node. */
export function selectPlayed(nodeId: string): void {
	if (!useCanvas.getState().selectedNodeIds.includes(nodeId)) uncoverNode(nodeId)
}
