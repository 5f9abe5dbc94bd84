import type { CanvasNode } from '#shared'
import { nodeById, setSelectedEdgeId, setSelectedNodeIds, useCanvas, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { focus, focusNode, zoomToFitFrame } from '../view/camera'
import { dragNode, isLocked } from './dragNode'
import { distance } from './followPointer'
import { startPanning } from './moveCamera'
import { mayConnect } from './refuse'

/** A click whose pointer strayed no further brings the view onto the node. */
const CLICK_TOLERANCE_PX = 15
const MIDDLE_BUTTON = 1

let lastPress: PointerEvent | undefined

export function pressNode(event: PointerEvent, node: CanvasNode, callbacks: CanvasCallbacks): void {
	lastPress = event
	if (useView.getState().refTargetId) return
	const { toolMode, selectedNodeIds } = useCanvas.getState()
	if (event.button === MIDDLE_BUTTON || (event.button === 0 && toolMode === 'pan')) startPanning(event)
	if (event.button === MIDDLE_BUTTON || toolMode === 'pan' || isLocked(node)) return
	// The menu of a right-click is about the whole selection.
	if (event.button === 0 || !selectedNodeIds.includes(node.id)) selectNode(node.id)
	if (event.button === 0 && !isEditable(event.target)) dragNode(event, node, callbacks)
}

export function clickNode(event: MouseEvent, node: CanvasNode, callbacks: CanvasCallbacks): void {
	const { refTargetId } = useView.getState()
	if (refTargetId) {
		pickReference(node, refTargetId, callbacks)
		return
	}
	selectNode(node.id)
	focus(node.id)
	if (!lastPress || distance(lastPress, event) < CLICK_TOLERANCE_PX) focusNode(node.id)
	lastPress = undefined
}

export function doubleClickNode(node: CanvasNode, callbacks: CanvasCallbacks): void {
	if (node.type === 'asset_library') callbacks.onToggleAssetLibrary?.()
	else if (node.type !== 'frame') focusNode(node.id)
	else if (useCanvas.getState().toolMode !== 'pan') zoomToFitFrame(node)
}

function selectNode(id: string): void {
	setSelectedNodeIds([id])
	setSelectedEdgeId(undefined)
}

/** The target stays, so that several references can be picked in a row. */
function pickReference(node: CanvasNode, targetId: string, callbacks: CanvasCallbacks): void {
	const { edges } = useCanvas.getState()
	const target = nodeById(targetId)
	if (node === target) useView.setState({ refTargetId: undefined })
	else if (target && mayConnect(node, target, edges, 'canvas.connect.defaultRefuse'))
		callbacks.onAddEdge(node.id, targetId)
}

/** Text fields keep the pointer for selecting text, and their own menu. */
export const isEditable = (target: EventTarget | null): boolean =>
	target instanceof Element &&
	target.closest('input, textarea, select, [contenteditable]:not([contenteditable=false])') !== null
