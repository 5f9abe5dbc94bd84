type Listener = (payload?: unknown) => void

const listeners = new Map<string, Set<Listener>>()

/** What the plugins of a page tell one another. */
export const pluginBus = {
	on(event: string, listener: Listener): () => void {
		const heard = listeners.get(event) ?? new Set()
		listeners.set(event, heard.add(listener))
		return () => void heard.delete(listener)
	},
	emit(event: string, payload?: unknown): void {
		for (const listener of [...(listeners.get(event) ?? [])]) listener(payload)
	},
}
