import { useEffect, useRef } from 'react'
import { type DocumentLife, startDocumentLife } from './documentLife'

/** Loads and shows the active canvas, and saves what changes there. */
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
