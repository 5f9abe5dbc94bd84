import { attempt } from '../../contributions/attempt'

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

type Listener<Value extends unknown[]> = (...values: Value) => unknown

/** Calls a listener of a plugin. If it throws, the error is logged and everything else goes on. */
export function tell<Value extends unknown[]>(event: string, listener: Listener<Value>, ...values: Value): void {
	attempt(`[plugin-canvas] "${event}" listener threw:`, () => listener(...values))
}

export interface EventBus<Event extends string> {
	/** The returned function removes the listener. */
	on(event: Event, listener: Listener<unknown[]>): () => void
	emit(event: Event, ...values: unknown[]): void
}

export function createEventBus<Event extends string>(): EventBus<Event> {
	const listeners = new Map<Event, Set<Listener<unknown[]>>>()
	return {
		on(event, listener) {
			const heard = listeners.get(event) ?? new Set()
			listeners.set(event, heard.add(listener))
			return () => heard.delete(listener)
		},
		emit(event, ...values) {
			for (const listener of [...(listeners.get(event) ?? [])]) tell(event, listener, ...values)
		},
	}
}

export const createCanvasEventBus = createEventBus<CanvasEvent>
