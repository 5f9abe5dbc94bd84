import type { DragEvent, MouseEvent, PointerEvent } from 'react'
import { setSelectedEdgeId, setSelectedNodeIds, useCanvas, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { dragConnection, portOf } from './dragConnection'
import { edgeAt, isBackground, nodeAt } from './hitBoard'
import { canvasPoint, startPanning } from './moveCamera'
import { pressCanvas } from './pressCanvas'
import { clickNode, doubleClickNode, isEditable, pressNode } from './pressNode'
import { resizeNode } from './resizeNode'

export const STYLE_DRAG_MIME = 'application/x-vellora-style'
const MIDDLE_BUTTON = 1

/** One set of handlers for the whole board. Views stop the events that they take for themselves. */
export const surfaceHandlers = (callbacks: CanvasCallbacks) => ({
	onPointerDown({ nativeEvent: event }: PointerEvent) {
		if (event.pointerType === 'touch') return
		const { toolMode } = useCanvas.getState()
		const node = nodeAt(event)
		const port = portOf(event.target)
		if (port && event.button === 0) dragConnection(port, callbacks)
		else if (node && hits(event, '[data-resize]')) resizeNode(event, node, callbacks)
		else if (node) pressNode(event, node, callbacks)
		else if (isBackground(event.target) && useView.getState().refTargetId) useView.setState({ refTargetId: undefined })
		else if (event.button === MIDDLE_BUTTON || (event.button === 0 && toolMode === 'pan')) startPanning(event)
		else if (event.button === 0 && isBackground(event.target)) pressCanvas(event)
	},

	onClick({ nativeEvent: event }: MouseEvent) {
		const node = nodeAt(event)
		const edgeId = edgeAt(event)
		if (node && !hits(event, '[data-port], [data-resize]')) clickNode(event, node, callbacks)
		else if (edgeId && useCanvas.getState().toolMode !== 'pan') {
			setSelectedNodeIds([])
			setSelectedEdgeId(edgeId)
		}
	},

	onDoubleClick({ nativeEvent: event }: MouseEvent) {
		const node = nodeAt(event)
		const edgeId = edgeAt(event)
		const isPanTool = useCanvas.getState().toolMode === 'pan'
		if (node && hits(event, '[data-group-label]') && !isPanTool) useView.setState({ renamedGroupId: node.id })
		else if (node) doubleClickNode(node, callbacks)
		else if (isPanTool) return
		else if (edgeId) useView.setState({ editedEdgeId: edgeId })
		else if (isBackground(event.target)) openQuickAdd(event)
	},

	onContextMenu(event: MouseEvent) {
		if (isEditable(event.target)) return
		event.preventDefault()
		openQuickAdd(event)
	},

	onDragOver(event: DragEvent) {
		if (!callbacks.onDropStylePreset || !event.dataTransfer.types.includes(STYLE_DRAG_MIME)) return
		event.preventDefault()
		event.dataTransfer.dropEffect = 'copy'
	},

	onDrop(event: DragEvent) {
		const preset = event.dataTransfer.getData(STYLE_DRAG_MIME)
		if (!preset) return
		event.preventDefault()
		const { x, y } = canvasPoint(event)
		callbacks.onDropStylePreset?.(preset, x, y)
	},
})

const hits = (event: Event, selector: string): boolean =>
	event.target instanceof Element && event.target.closest(selector) !== null

const openQuickAdd = (event: { clientX: number; clientY: number }): void =>
	useView.setState({ quickAdd: { screen: { x: event.clientX, y: event.clientY }, canvas: canvasPoint(event) } })
