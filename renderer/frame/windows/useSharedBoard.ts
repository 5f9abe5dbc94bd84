import { useEffect, useMemo } from 'react'
import { useStore } from 'zustand'
import { createSharedBoard } from './sharedBoard'

/** The active canvas, or the one named, for a window that isn't the canvas itself. */
export function useSharedBoard(canvasId?: string) {
	const { store, start, ...actions } = useMemo(() => createSharedBoard(canvasId), [canvasId])
	useEffect(() => start(), [start])
	return { ...useStore(store), ...actions }
}
