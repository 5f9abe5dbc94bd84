import { useCanvas } from '../canvas/store'
import { ipcClient } from '../core/ipcClient'

/** How long the selection has to rest, because it changes many times a second while the user drags. */
const PAUSE_MS = 200

/** Tells agents what is selected, because users write "make this one darker". The returned function ends this. */
export function reportSelection(): () => void {
	let timer: ReturnType<typeof setTimeout> | undefined
	const report = () => {
		const { selectedNodeIds: nodeIds, selectedEdgeId } = useCanvas.getState()
		void ipcClient.agent.setCanvasSelection.invoke({ nodeIds, edgeId: selectedEdgeId ?? null }).catch(() => {})
	}
	const unsubscribe = useCanvas.subscribe((now, before) => {
		if (now.selectedNodeIds === before.selectedNodeIds && now.selectedEdgeId === before.selectedEdgeId) return
		clearTimeout(timer)
		timer = setTimeout(report, PAUSE_MS)
	})
	return () => {
		clearTimeout(timer)
		unsubscribe()
	}
}
