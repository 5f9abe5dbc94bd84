import { createContext, useContext, useLayoutEffect, useRef, useState } from 'react'
import type { CanvasCallbacks } from './callbacks'

const CallbacksContext = createContext<CanvasCallbacks | undefined>(undefined)
export const CallbacksProvider = CallbacksContext.Provider

export function useCallbacks(): CanvasCallbacks {
	const callbacks = useContext(CallbacksContext)
	if (!callbacks) throw new Error('Node views are drawn inside a CanvasViewport')
	return callbacks
}

/**
 * Returns an object that stays the same and always leads to the latest callbacks, so that new callbacks don't draw
 * every node again.
 */
export function useLatestCallbacks(callbacks: CanvasCallbacks): CanvasCallbacks {
	const latest = useRef(callbacks)
	useLayoutEffect(() => {
		latest.current = callbacks
	})
	const [stable] = useState(
		() => new Proxy({} as CanvasCallbacks, { get: (_, name) => latest.current[name as keyof CanvasCallbacks] }),
	)
	return stable
}
