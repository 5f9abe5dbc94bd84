import { useCamera, useCanvas } from '../store'
import { diffEdgeEvents, diffLayerEvents, diffNodeEvents } from './diffEvents'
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

export const freezeEvents = (): void => {
	isFrozen = true
}
export const resumeEvents = (): void => {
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
	const current = () => ({ canvas: useCanvas.getState(), view: useCamera.getState() })
	let seen = current()
	let isDue = false

	const emit = () => {
		isDue = false
		const before = seen
		const now = current()
		seen = now
		const { nodes, edges, layers, selectedNodeIds } = now.canvas
		if (selectedNodeIds !== before.canvas.selectedNodeIds) {
			for (const listener of [...selectionListeners]) tell('selection', listener, selectedNodeIds)
			canvasEvents.emit('selection:changed', selectedNodeIds)
		}
		const isGraphChanged = nodes !== before.canvas.nodes || edges !== before.canvas.edges
		if (!isFrozen && !isLoading) {
			const changes = [
				...(nodes === before.canvas.nodes ? [] : diffNodeEvents(before.canvas.nodes, nodes)),
				...(edges === before.canvas.edges ? [] : diffEdgeEvents(before.canvas.edges, edges)),
				...(layers === before.canvas.layers ? [] : diffLayerEvents(before.canvas.layers, layers)),
			]
			for (const [event, value] of changes) canvasEvents.emit(event, value)
			if (now.view !== before.view) canvasEvents.emit('viewport:changed', { before: before.view, after: now.view })
		}
		isLoading = false
		if (isGraphChanged) canvasEvents.emit('graph:changed', { nodes, edges })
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
