import { useEffect } from 'react'
import type { PushEvents } from '#shared'
import { knownName, translateStored } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { emitCanvasEvents } from '../host-api/canvasEvents'
import { setPageGlobals } from '../host-api/pageGlobals'
import {
	boardIndex,
	type CanvasState,
	nodeById,
	setSelectedEdgeId,
	setSelectedNodeIds,
	useCanvas,
	useView,
} from '../store'
import { foldedAround, hiddenNodeIds } from '../view/culling'
import { insertMacro } from './actions/insertMacro'
import { showNodes } from './actions/moveView'
import { redoAndSay, undoAndSay } from './actions/undo'
import { followCommandKeys } from './commandKeys'
import { showToast } from './feedback'
import { handleCanvasShortcut } from './handleCanvasShortcut'
import { whenOpen } from './whenOpen'

/** Tells plugins what happens on the canvas, and gives scripts access to it. */
export function usePluginAccess(): void {
	useEffect(() => {
		setPageGlobals()
		return emitCanvasEvents()
	}, [])
}

/** Handles keys, and the requests of plugins and other windows. */
export function useWorkspaceEvents(): void {
	useEffect(() => {
		const listening = new AbortController()
		const { signal } = listening
		window.addEventListener('keydown', handleCanvasShortcut, { signal })
		window.addEventListener('vellora:canvas-undo', undoAndSay, { signal })
		window.addEventListener('vellora:canvas-redo', redoAndSay, { signal })
		const stops = [
			() => listening.abort(),
			followCommandKeys(),
			useCanvas.subscribe(dropStaleSelection),
			onPush('canvas:focus-node', ({ nodeId, others = [], shot }) => {
				showOnceThere([nodeId, ...others])
				useView.setState({ soughtShot: shot && { ...shot, nodeId } })
			}),
			onPush('downloads:saved', ({ path }) => saySaved(path)),
			onPush('jobs:modelReplaced', sayReplaced),
			onPush('canvas:insert-template', (template) => whenOpen(() => insertMacro(template))),
		]
		return () => {
			for (const stop of stops) stop()
		}
	}, [])
}

function sayReplaced({ provider, model, successor }: PushEvents['jobs:modelReplaced']): void {
	const names = { provider: knownName(provider), model: knownName(model), successor: knownName(successor) }
	showToast(translateStored('canvas.toast.modelReplaced', names))
}

function saySaved(path: string | undefined): void {
	if (path) showToast(translateStored('canvas.toast.savedFile', { path }), 'success')
	else showToast(translateStored('canvas.toast.noNodes'), 'warning')
}

const MAX_WAIT_MS = 10_000
let stopWaiting = () => {}

/** Shows nodes as soon as one of them is on the board. Another window may name nodes that this one hasn't read yet. */
function showOnceThere(nodeIds: string[]): void {
	const isThere = () => nodeIds.some(nodeById)
	stopWaiting()
	if (isThere()) {
		showNodes(nodeIds)
		return
	}
	const stop = useCanvas.subscribe(() => {
		if (!isThere()) return
		stopWaiting()
		// Waits until the present change of the board is complete.
		queueMicrotask(() => showNodes(nodeIds))
	})
	const timer = setTimeout(stop, MAX_WAIT_MS)
	stopWaiting = () => {
		stop()
		clearTimeout(timer)
	}
}

/**
 * Deselects nodes that were removed, hidden, or folded away in a collapsed group or frame. Otherwise Delete would
 * remove nodes that the user doesn't see. If the group or frame is selected too, the nodes in it stay selected.
 */
function dropStaleSelection(now: CanvasState, before: CanvasState): void {
	if (now.nodes !== before.nodes || now.layers !== before.layers) {
		const { boxes, folded } = boardIndex(now.nodes)
		const hidden = hiddenNodeIds(now.nodes, now.layers)
		const selected = new Set(now.selectedNodeIds)
		const isThere = (id: string) =>
			boxes.has(id) && !hidden.has(id) && (!folded.has(id) || foldedAround(id).some((around) => selected.has(around)))
		if (!now.selectedNodeIds.every(isThere)) setSelectedNodeIds((ids) => ids.filter(isThere))
	}
	if (now.edges !== before.edges && !now.edges.some((edge) => edge.id === now.selectedEdgeId))
		setSelectedEdgeId(undefined)
}
