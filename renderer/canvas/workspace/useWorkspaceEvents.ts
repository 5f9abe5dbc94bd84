import { useEffect } from 'react'
import { onPush } from '../../app/pageBridge'
import { emitCanvasEvents } from '../host-api/canvasEvents'
import { setPageGlobals } from '../host-api/pageGlobals'
import { boardIndex, type CanvasState, setSelectedEdgeId, setSelectedNodeIds, useCanvas } from '../store'
import { insertMacro } from './actions/insertMacro'
import { showNode } from './actions/moveView'
import { redoAndSay, undoAndSay } from './actions/undo'
import { handleCanvasShortcut } from './handleCanvasShortcut'
import { useWorkspace } from './useWorkspace'

/** Tells plugins what happens, and gives scripts their way in. */
export function usePluginAccess(): void {
	useEffect(() => {
		setPageGlobals()
		return emitCanvasEvents()
	}, [])
}

/** Keys, requests of plugins, and requests of other windows. */
export function useWorkspaceEvents(): void {
	useEffect(() => {
		const listening = new AbortController()
		const { signal } = listening
		window.addEventListener('keydown', handleCanvasShortcut, { signal })
		window.addEventListener('vellora:canvas-undo', undoAndSay, { signal })
		window.addEventListener('vellora:canvas-redo', redoAndSay, { signal })
		const stops = [
			() => listening.abort(),
			useCanvas.subscribe(dropStaleSelection),
			onPush('canvas:focus-node', ({ nodeId }) => showNode(nodeId)),
			onPush('canvas:insert-template', (template) => whenOpen(() => insertMacro(template))),
		]
		return () => {
			for (const stop of stops) stop()
		}
	}, [])
}

/** A link may start the app and bring its template before the canvas is there. */
function whenOpen(act: () => void): void {
	const { isOpen } = useWorkspace.getState()
	if (isOpen) act()
	else {
		const stop = useWorkspace.subscribe((now) => {
			if (!now.isOpen) return
			stop()
			act()
		})
	}
}

/** What undo or another window removed is no longer selected. */
function dropStaleSelection(now: CanvasState, before: CanvasState): void {
	if (now.nodes !== before.nodes) {
		const { boxes } = boardIndex(now.nodes)
		if (now.selectedNodeIds.some((id) => !boxes.has(id))) setSelectedNodeIds((ids) => ids.filter((id) => boxes.has(id)))
	}
	if (now.edges !== before.edges && !now.edges.some((edge) => edge.id === now.selectedEdgeId))
		setSelectedEdgeId(undefined)
}
