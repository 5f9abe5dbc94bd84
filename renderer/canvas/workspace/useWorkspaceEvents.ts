import { useEffect } from 'react'
import { onPush } from '../../app/pageBridge'
import { showNode } from './actions/moveView'
import { redoAndSay, undoAndSay } from './actions/undo'
import { handleCanvasShortcut } from './handleCanvasShortcut'

/** Keys, requests of plugins, and requests of other windows. */
export function useWorkspaceEvents(): void {
	useEffect(() => {
		const listening = new AbortController()
		const { signal } = listening
		window.addEventListener('keydown', handleCanvasShortcut, { signal })
		window.addEventListener('vellora:canvas-undo', undoAndSay, { signal })
		window.addEventListener('vellora:canvas-redo', redoAndSay, { signal })
		const stopFocusing = onPush<{ nodeId?: string }>('canvas:focus-node', ({ nodeId }) => nodeId && showNode(nodeId))
		return () => {
			listening.abort()
			stopFocusing()
		}
	}, [])
}
