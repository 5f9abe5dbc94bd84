/** Tells views that a registry has changed; they read it with `useSyncExternalStore`. */
export function createChanges() {
	const listeners = new Set<() => void>()
	let revision = 0
	return {
		/** Returns a function that stops listening. */
		subscribe(listener: () => void): () => void {
			listeners.add(listener)
			return () => void listeners.delete(listener)
		},
		revision: (): number => revision,
		tell(): void {
			revision++
			for (const listener of [...listeners]) listener()
		},
	}
}
