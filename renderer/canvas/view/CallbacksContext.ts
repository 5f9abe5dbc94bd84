import { createContext, useContext, useLayoutEffect, useRef, useState } from 'react'
import type { CanvasCallbacks } from './callbacks'

const CallbacksContext = createContext<CanvasCallbacks | undefined>(undefined)
export const CallbacksProvider = CallbacksContext.Provider

export function useCallbacks(): CanvasCallbacks {
	const callbacks = useContext(CallbacksContext)
	if (!callbacks) throw new Error('Node views are drawn inside a CanvasViewport')
	return callbacks
}

/** One object for good that always leads to the latest callbacks: no node is drawn again when the workspace is. */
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
