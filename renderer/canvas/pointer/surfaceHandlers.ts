import type { DragEvent, MouseEvent, PointerEvent, SyntheticEvent } from 'react'
import { isContainer, mapValues } from '#shared'
import { isMacOS } from '../shortcuts/accelerator'
import { nodeById, setSelectedEdgeId, setSelectedNodeIds, useCanvas, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { dragConnection, portOf } from './dragConnection'
import { distance } from './followPointer'
import { edgeAt, elementUnderEdges, isBackground, nodeAt } from './hitBoard'
import { canvasPoint, startPanning } from './moveCamera'
import { DOUBLE_CLICK_REACH_PX, passOn, pressEdge } from './passOn'
import { isPicking, pickReference, pressWhilePicking } from './pickReference'
import { pressCanvas } from './pressCanvas'
import { clickNode, doubleClickNode, isEditable, pressNode, selectForMenu } from './pressNode'
import { resizeNode } from './resizeNode'

export const STYLE_DRAG_MIME = 'application/x-vellora-style'
const MIDDLE_BUTTON = 1

let pressed: { down: globalThis.PointerEvent; nodeId?: string } | undefined
/**
 * Whether the last press was a drag. If a drag follows a click quickly, the browser reports a double-click, which is
 * ignored.
 */
let hasDragged = false

/** One set of handlers for the whole board. Components on the board can stop an event before it gets here. */
export const surfaceHandlers = (callbacks: CanvasCallbacks) => onlyFromSurface(boardHandlers(callbacks))

const boardHandlers = (callbacks: CanvasCallbacks) => ({
	onPointerDown({ nativeEvent: event }: PointerEvent) {
		if (isForMenu(event) || passToNode(event)) return
		const isLeft = event.button === 0
		const node = nodeAt(event)
		const port = portOf(event.target)
		pressed = { down: event, nodeId: node?.id }
		if (event.pointerType === 'touch') return
		if (event.button === MIDDLE_BUTTON) {
			// Keeps the focus where the user is writing.
			event.preventDefault()
			startPanning(event)
		} else if (isPicking()) {
			if (isLeft) pressWhilePicking(event)
		} else if (isLeft && port) dragConnection(port, callbacks)
		else if (isLeft && node && hits(event, '[data-resize]')) resizeNode(event, node, callbacks)
		else if (node) pressNode(event, node, callbacks)
		else if (isLeft && useCanvas.getState().toolMode === 'pan') startPanning(event)
		else if (isLeft && isBackground(event.target)) pressCanvas(event)
		else if (isLeft) pressEdge(event)
	},

	onClick({ nativeEvent: event }: MouseEvent) {
		if (isForMenu(event) || passToNode(event)) return
		const { down, nodeId } = pressed ?? {}
		pressed = undefined
		hasDragged = down !== undefined && distance(down, event) > DOUBLE_CLICK_REACH_PX
		// A node that was only painted gets an element of its own when it is pressed. The click still goes to the
		// background, so the node that was found at the press counts.
		const node = down?.target === event.target ? nodeById(nodeId ?? '') : nodeAt(event)
		const edgeId = edgeAt(event)
		if (isPicking()) {
			if (node) pickReference(node, callbacks)
		} else if (node && !hits(event, '[data-port], [data-resize]')) clickNode(event, node, down)
		else if (edgeId && useCanvas.getState().toolMode !== 'pan') {
			setSelectedNodeIds([])
			setSelectedEdgeId(edgeId)
		}
	},

	onDoubleClick({ nativeEvent: event }: MouseEvent) {
		if (isForMenu(event) || passToNode(event)) return
		if (hasDragged) return
		const node = nodeAt(event)
		const edgeId = edgeAt(event)
		const isPanTool = useCanvas.getState().toolMode === 'pan'
		if (node && hits(event, '[data-group-label], [data-frame-label]') && !isPanTool)
			useView.setState({ renamedContainerId: node.id })
		else if (node) doubleClickNode(node, callbacks)
		else if (isPanTool) return
		else if (edgeId) useView.setState({ editedEdgeId: edgeId })
		else if (isBackground(event.target)) openQuickAdd(event)
	},

	onContextMenu(event: MouseEvent) {
		if (isEditable(event.target)) return
		event.preventDefault()
		// A control in the node may have stopped the event of the press, so the node may not be selected yet.
		const node = !isPicking() && nodeAt(event.nativeEvent)
		if (node) selectForMenu(node)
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

/** Ignores events from dialogs and menus of nodes, which React passes on although they lie elsewhere in the page. */
const onlyFromSurface = <Handlers extends Record<string, (event: never) => void>>(handlers: Handlers) =>
	mapValues(handlers, (handle) => (event: SyntheticEvent) => {
		if (event.currentTarget.contains(event.target as Node)) handle(event as never)
	})

/**
 * Whether this is a click with Ctrl on a Mac, which opens the context menu. The browser reports `contextmenu` for it,
 * so the handlers of other events ignore it.
 */
const isForMenu = ({ button, ctrlKey }: globalThis.MouseEvent): boolean => button === 0 && ctrlKey && isMacOS()

/** Passes an event on an edge to the node that the edge runs across, but not to a group or frame. */
function passToNode(event: globalThis.MouseEvent): boolean {
	const target = hits(event, '.edge-hit') && elementUnderEdges(event)
	const node = target && nodeAt({ target, clientX: event.clientX, clientY: event.clientY })
	if (!node || isContainer(node)) return false
	passOn(event, target)
	// The browser doesn't move the focus for a press that is passed on.
	if (event.type === 'click' && isEditable(target)) (target as HTMLElement).focus()
	return true
}

const hits = (event: Event, selector: string): boolean =>
	event.target instanceof Element && event.target.closest(selector) !== null

const openQuickAdd = (event: { clientX: number; clientY: number }): void =>
	useView.setState({ quickAdd: { screen: { x: event.clientX, y: event.clientY }, canvas: canvasPoint(event) } })
