import { useEffect } from 'react'

const listeners = new Set<() => void>()

/** Tells the components with `useRefreshListener` that a node has a new result. */
export function notifyRefreshListeners(): void {
	for (const listener of [...listeners]) {
		try {
			listener()
		} catch (error) {
			console.error('[assets] a list could not be refreshed:', error)
		}
	}
}

/** Calls back for each new result of a node on the open canvas, while the component is shown. */
export function useRefreshListener(callback: () => void): void {
	useEffect(() => {
		const listener = () => callback()
		listeners.add(listener)
		return () => void listeners.delete(listener)
	}, [callback])
}
