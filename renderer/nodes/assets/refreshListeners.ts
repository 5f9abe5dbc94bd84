import { useEffect } from 'react'

const listeners = new Set<() => void>()

/** Tells every view that lists stored assets that there is a new one. */
export function notifyRefreshListeners(): void {
	for (const listener of [...listeners]) {
		try {
			listener()
		} catch (error) {
			console.error('[assets] a list could not be refreshed:', error)
		}
	}
}

/** Calls back for each new result while the component is shown. */
export function useRefreshListener(callback: () => void): void {
	useEffect(() => {
		const listener = () => callback()
		listeners.add(listener)
		return () => void listeners.delete(listener)
	}, [callback])
}
