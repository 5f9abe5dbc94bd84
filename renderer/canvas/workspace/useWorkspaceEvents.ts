import { useEffect } from 'react'
import { onPush } from '../../app/pageBridge'
import { emitCanvasEvents } from '../host-api/canvasEvents'
import { setPageGlobals } from '../host-api/pageGlobals'
import { insertMacro } from './actions/insertMacro'
import { showNode } from './actions/moveView'
import { redoAndSay, undoAndSay } from './actions/undo'
import { handleCanvasShortcut } from './handleCanvasShortcut'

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
			onPush<{ nodeId?: string }>('canvas:focus-node', ({ nodeId }) => nodeId && showNode(nodeId)),
			onPush('canvas:insert-template', insertMacro),
		]
		return () => {
			for (const stop of stops) stop()
		}
	}, [])
}
