/** What happens on the canvas, for plugins. */
export const CANVAS_EVENTS = [
	'node:created',
	'node:updated',
	'node:deleted',
	'edge:created',
	'edge:updated',
	'edge:deleted',
	'layer:created',
	'layer:updated',
	'layer:deleted',
	'viewport:changed',
	'selection:changed',
	'graph:changed',
] as const
export type CanvasEvent = (typeof CANVAS_EVENTS)[number]

type Listener = (...values: unknown[]) => void

export interface CanvasEventBus {
	/** Answers how to stop listening. */
	on(event: CanvasEvent, listener: Listener): () => void
	emit(event: CanvasEvent, ...values: unknown[]): void
}

export function createCanvasEventBus(): CanvasEventBus {
	const listeners = new Map<CanvasEvent, Set<Listener>>()
	return {
		on(event, listener) {
			const heard = listeners.get(event) ?? new Set()
			listeners.set(event, heard.add(listener))
			return () => heard.delete(listener)
		},
		emit(event, ...values) {
			for (const listener of listeners.get(event) ?? []) {
				try {
					listener(...values)
				} catch (error) {
					console.error(`[plugin-canvas] "${event}" listener threw:`, error)
				}
			}
		},
	}
}
