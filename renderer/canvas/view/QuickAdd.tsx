/*
 * Connects the quick-add menu to the stores and the workspace's callbacks. The `quickAdd` field of
 * the view store both opens the menu and holds its place, in the window and on the canvas.
 * Clearing that field closes it.
 */
import { isContainer } from '#shared'
import { QuickAddMenu } from '../quick-add/QuickAddMenu'
import { nodeById, useCanvas, useView } from '../store'
import { useCallbacks } from './CallbacksContext'

const close = () => useView.setState({ quickAdd: undefined })

/** The menu for adding and grouping nodes, while it is open. */
export function QuickAdd() {
	const { onQuickAddNode, onWrapGroup, onWrapFrame, onUngroup, onSaveAsMacro } = useCallbacks()
	const place = useView((view) => view.quickAdd)
	const selectedNodeIds = useCanvas((canvas) => canvas.selectedNodeIds)
	// Ungrouping is offered only if at least one selected node is a container. An id without a
	// node doesn't count.
	const holdsOthers = selectedNodeIds.some((id) => {
		const node = nodeById(id)
		return node && isContainer(node)
	})
	// Must stay below the hooks, which React needs in the same order on every render.
	if (!place) return null

	// If the place doesn't matter, the coordinates are left out and the workspace chooses them.
	const add = (kind: string, x: number, y: number) => {
		close()
		if (place.isAnywhere) onQuickAddNode(kind)
		else onQuickAddNode(kind, x, y)
	}
	return (
		<QuickAddMenu
			screenX={place.screen.x}
			screenY={place.screen.y}
			canvasX={place.canvas.x}
			canvasY={place.canvas.y}
			selectedNodeIds={selectedNodeIds}
			onSelect={add}
			onClose={close}
			onWrapGroup={onWrapGroup}
			onWrapFrame={onWrapFrame}
			onUngroup={holdsOthers ? onUngroup : undefined}
			onSaveAsMacro={onSaveAsMacro}
		/>
	)
}
