import { useCamera, useCanvas } from '../store'
import { diffEdgeEvents, diffLayerEvents, diffNodeEvents, type EventWithValue } from './diffEvents'
import { createCanvasEventBus, tell } from './eventBus'

export const canvasEvents = createCanvasEventBus()

type SelectionListener = (selectedNodeIds: string[]) => void
const selectionListeners = new Set<SelectionListener>()

/** How plugins follow the selection. */
export const selectionAccess = {
	getSelectedNodeIds: (): string[] => useCanvas.getState().selectedNodeIds,
	subscribe(listener: SelectionListener): () => void {
		selectionListeners.add(listener)
		return () => selectionListeners.delete(listener)
	},
}

let isFrozen = false
let isLoading = false

const current = () => ({ canvas: useCanvas.getState(), view: useCamera.getState() })
/** The state when `noteChanges` last ran. */
let noted = current()
/** The events that are still to be sent to plugins. */
let news: EventWithValue[] = []

/** Adds the changes since the last call to `news`, unless events were frozen or a board was loaded. */
function noteChanges(): void {
	const before = noted
	const now = current()
	noted = now
	const isSilent = isFrozen || isLoading
	isLoading = false
	if (isSilent) return
	const { nodes, edges, layers } = now.canvas
	news = [
		...news,
		...(nodes === before.canvas.nodes ? [] : diffNodeEvents(before.canvas.nodes, nodes)),
		...(edges === before.canvas.edges ? [] : diffEdgeEvents(before.canvas.edges, edges)),
		...(layers === before.canvas.layers ? [] : diffLayerEvents(before.canvas.layers, layers)),
	]
	if (now.view !== before.view) news.push(['viewport:changed', { before: before.view, after: now.view }])
}

// Both functions call `noteChanges` first, so that earlier changes are treated by the old value of `isFrozen`.
export const freezeEvents = (): void => {
	noteChanges()
	isFrozen = true
}
export const resumeEvents = (): void => {
	noteChanges()
	isFrozen = false
}
/**
 * Call this just before the document is replaced by a loaded board, so that plugins get no event for each of its nodes.
 */
export const expectLoadedBoard = (): void => {
	isLoading = true
}

/** Tells plugins what changed, once for all that changed together. */
export function emitCanvasEvents(): () => void {
	let told = current().canvas
	let isDue = false
	noted = current()
	news = []

	const emit = () => {
		isDue = false
		noteChanges()
		const before = told
		told = noted.canvas
		const { nodes, edges, selectedNodeIds } = told
		const changes = news
		news = []
		if (selectedNodeIds !== before.selectedNodeIds) {
			for (const listener of [...selectionListeners]) tell('selection', listener, selectedNodeIds)
			canvasEvents.emit('selection:changed', selectedNodeIds)
		}
		for (const [event, value] of changes) canvasEvents.emit(event, value)
		if (nodes !== before.nodes || edges !== before.edges) canvasEvents.emit('graph:changed', { nodes, edges })
	}
	const emitSoon = () => {
		if (isDue) return
		isDue = true
		setTimeout(emit)
	}
	const stops = [useCanvas.subscribe(emitSoon), useCamera.subscribe(emitSoon)]
	return () => {
		for (const stop of stops) stop()
	}
}
