import { useCanvas, useView } from '../../canvas/store'
import { showMade } from '../../canvas/view/camera'

/**
 * Selects the node `shownId`, which shows a result of the node `makerId`. Does nothing if the maker is out of view, or
 * if the user has selected another node or is dragging something.
 */
export function showResult(shownId: string, makerId: string): void {
	const isElsewhere = useCanvas.getState().selectedNodeIds.some((selected) => selected !== makerId)
	const { connecting, draggedNodeId, isPanning, marquee } = useView.getState()
	if (!isElsewhere && !connecting && !draggedNodeId && !isPanning && !marquee) showMade(shownId, makerId)
}
