import { useEffect, useRef } from 'react'
import { type DocumentLife, startDocumentLife } from './documentLife'

/** Keeps the active canvas on screen and on disk. */
export function useDocumentLife(activeCanvasId: string | undefined, activeProjectId: string | undefined): void {
	const life = useRef<DocumentLife>(undefined)
	useEffect(() => {
		life.current = startDocumentLife()
		return () => life.current?.end()
	}, [])
	useEffect(() => {
		if (activeCanvasId) void life.current?.openCanvas(activeCanvasId, activeProjectId)
	}, [activeCanvasId, activeProjectId])
}
