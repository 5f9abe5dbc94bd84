/*
 * Selects, focuses, drags or opens a node, once the surface handlers have found which one the
 * pointer is on. A press selects the node and may start a drag, and the click that follows selects
 * it again and moves the focus. All selection goes through `selectNode`, which leaves one node
 * selected and no edge.
 */
import type { CanvasNode } from '#shared'
import { getBuiltinUi } from '../registry/nodeRegistry'
import { setSelectedEdgeId, setSelectedNodeIds, useCanvas, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { focusNode, zoomToFitFrame } from '../view/camera'
import { playSound } from '../workspace/feedback'
import { dragNode, isLocked } from './dragNode'
import { CLICK_TOLERANCE_PX, distance } from './followPointer'
import { startPanning } from './moveCamera'
import { rememberClick } from './passOn'

export function pressNode(event: PointerEvent, node: CanvasNode, callbacks: CanvasCallbacks): void {
	if (event.button !== 0) selectForMenu(node)
	else if (useCanvas.getState().toolMode === 'pan') startPanning(event)
	else if (!isLocked(node)) {
		// A press in a form field still selects the node, but starts no drag.
		selectNode(node.id)
		if (!isEditable(event.target)) dragNode(event, node, callbacks)
	}
}

/** Keeps the selection if the right-clicked node belongs to it, because the menu acts on all selected nodes. */
export function selectForMenu(node: CanvasNode): void {
	const { toolMode, selectedNodeIds } = useCanvas.getState()
	if (toolMode !== 'pan' && !isLocked(node) && !selectedNodeIds.includes(node.id)) selectNode(node.id)
}

/**
 * Without a known press, `down` is the click itself, so the distance is 0 and it counts as a
 * click. After a longer movement, the node is selected but gets no focus.
 */
export function clickNode(event: MouseEvent, node: CanvasNode, down: MouseEvent = event): void {
	selectNode(node.id)
	if (distance(down, event) >= CLICK_TOLERANCE_PX) return
	rememberClick(event, node.id)
	focusNode(node.id)
	// Types without a built-in UI give `undefined` here, so they never start writing.
	if (getBuiltinUi(node.type)?.isBlank(node)) useView.setState({ writingNodeId: node.id })
}

/**
 * The pan tool keeps a double-click from zooming to a frame, but not from focusing other nodes.
 */
export function doubleClickNode(node: CanvasNode, callbacks: CanvasCallbacks): void {
	if (node.type === 'asset_library') callbacks.onToggleAssetLibrary?.()
	else if (node.type !== 'frame') focusNode(node.id)
	else if (useCanvas.getState().toolMode !== 'pan') zoomToFitFrame(node)
}

function selectNode(id: string): void {
	const [selectedId, ...others] = useCanvas.getState().selectedNodeIds
	// Silent if the node is already the only one selected, so the click after a press makes no
	// second sound. Going from two selected nodes to one does play it.
	if (selectedId !== id || others.length > 0) playSound('click')
	setSelectedNodeIds([id])
	setSelectedEdgeId(undefined)
}

/** Whether an element belongs to a form field. Text fields need the pointer to select text, and have their own menu. */
export const isEditable = (target: EventTarget | null): boolean =>
	target instanceof Element &&
	target.closest('input, textarea, select, [contenteditable]:not([contenteditable=false])') !== null
