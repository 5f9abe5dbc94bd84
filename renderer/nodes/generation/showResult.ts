import { useCanvas, useView } from '../../canvas/store'
import { showMade } from '../../canvas/view/camera'

/** Selects what a node has made beside itself, unless the user works at another node by now or holds something. */
export function showResult(shownId: string, makerId: string): void {
	const isElsewhere = useCanvas.getState().selectedNodeIds.some((selected) => selected !== makerId)
	const { connecting, draggedNodeId, isPanning, marquee } = useView.getState()
	if (!isElsewhere && !connecting && !draggedNodeId && !isPanning && !marquee) showMade(shownId, makerId)
}
