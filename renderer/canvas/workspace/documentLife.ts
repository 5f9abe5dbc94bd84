import { type Board, keepUnchangedLists, mergeBoards, newUuid, type Viewport } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import { translateStored } from '../../app/locale'
import { onPush } from '../../app/pageBridge'
import { reportUiError } from '../../app/reportUiError'
import { expectLoadedBoard } from '../host-api/canvasEvents'
import { openBoard, receiveBoard } from '../schemas/receiveBoard'
import {
	type Document,
	setBoard,
	setCamera,
	setSelectedEdgeId,
	setSelectedNodeIds,
	useCamera,
	useCanvas,
} from '../store'
import { stopCamera } from '../view/camera'
import { finishArranging } from './actions/arrangeNodes'
import { findBoard } from './actions/moveView'
import { completeBoard } from './completeBoard'
import { recordStep, restartHistory } from './steps'
import { useWorkspace } from './useWorkspace'

const AUTOSAVE_DELAY_MS = 400
const LOAD_RETRY_MS = 2000

interface OpenCanvas {
	id: string
	/** The document as this window and the board file last agreed on it. */
	agreed: Document
	/** When the board that was last read had been written; 0 when there was none. */
	basedOn: number
}

export interface DocumentLife {
	/** Saves the open canvas and shows another one. A later call overtakes an earlier one. */
	openCanvas(canvasId: string): Promise<void>
	end(): void
}

/**
 * Loads and saves the document. Nothing is saved over a board that was not loaded, and what other windows save arrives
 * beside the edits that were not saved yet.
 */
export function startDocumentLife(): DocumentLife {
	const thisPage = newUuid()
	/** Where the view stood on each canvas that was left. */
	const views = new Map<string, Viewport>()
	let open: OpenCanvas | undefined
	let openings = 0
	let timer = 0
	let saving: Promise<unknown> = Promise.resolve()
	let outsideChange: { clear: boolean } | undefined
	let reloading: Promise<void> | undefined

	const hasUnsaved = () => timer !== 0 || (open !== undefined && !isSameDocument(shownDocument(), open.agreed))

	function saveSoon(): void {
		clearTimeout(timer)
		timer = window.setTimeout(() => {
			timer = 0
			// A save now would undo the change that is just being read.
			if (!reloading) save('canvas.save.autosave')
		}, AUTOSAVE_DELAY_MS)
	}

	/** When another window has just saved the board, its changes are taken in first: unless there is no time left. */
	function save(context: string, { isLast = false } = {}): void {
		clearTimeout(timer)
		timer = 0
		const canvas = open
		if (!canvas) return
		const sent = shownDocument()
		const origin = { savedBy: thisPage, basedOn: isLast ? undefined : canvas.basedOn }
		const saved = ipcClient.canvas.save.invoke({ canvasId: canvas.id, ...sent, ...origin }).then(
			({ success }) => {
				if (!success) return takeInOutsideChange(canvas.id)
				canvas.agreed = sent
				// Undone in the meantime, back to what was saved before.
				if (open === canvas && timer === 0 && hasUnsaved()) saveSoon()
			},
			(error) => reportUiError(error, { context, userMessage: translateStored('errors.canvasSaveFailed') }),
		)
		saving = Promise.all([saving, saved])
	}

	function saveBeforeEnd(): void {
		// A field takes over what was typed when it is left.
		if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
		finishArranging()
		if (hasUnsaved()) save('canvas.save.autosave', { isLast: true })
	}

	async function openCanvas(canvasId: string): Promise<void> {
		const opening = ++openings
		const isOvertaken = () => opening !== openings
		finishArranging()
		stopCamera()
		if (open) views.set(open.id, useCamera.getState())
		useWorkspace.setState({ isOpen: false })
		do {
			await reloading
			if (hasUnsaved()) save('canvas.save.switch')
			await saving
		} while (reloading)

		for (let tries = 0; !isOvertaken(); tries++) {
			try {
				const board = await ipcClient.canvas.load.invoke({ canvasId })
				if (!isOvertaken()) show(canvasId, board)
				return
			} catch (error) {
				if (isOvertaken()) return
				if (tries === 0) {
					reportUiError(error, { context: 'canvas.load', userMessage: translateStored('errors.canvasLoadFailed') })
					closeDocument()
				}
				await new Promise((resolve) => setTimeout(resolve, LOAD_RETRY_MS))
			}
		}
	}

	function show(canvasId: string, board: Board | null): void {
		const document = completeBoard(openBoard(board, useCanvas.getState().activeLayerId))
		open = { id: canvasId, agreed: document, basedOn: board?.updatedAt ?? 0 }
		replaceDocument(document)
		const view = views.get(canvasId)
		if (view) setCamera(view)
		else findBoard()
		// Also stores what the load repaired.
		saveSoon()
		useWorkspace.setState({ isOpen: true, hasLoadFailed: false })
	}

	/** The old canvas must not stay on screen under the new one's name. */
	function closeDocument(): void {
		open = undefined
		replaceDocument(openBoard(null))
		useWorkspace.setState({ hasLoadFailed: true })
	}

	function takeInOutsideChange(canvasId: string | null, clear = false): void {
		if (!open || canvasId !== open.id) return
		outsideChange = { clear: clear || outsideChange?.clear === true }
		reloading ??= followOutsideChanges()
	}

	async function followOutsideChanges(): Promise<void> {
		while (outsideChange) {
			const { clear } = outsideChange
			outsideChange = undefined
			await reload(clear)
		}
		reloading = undefined
		if (hasUnsaved()) saveSoon()
	}

	async function reload(clear: boolean): Promise<void> {
		const canvas = open
		if (!canvas) return
		await saving
		const board = await ipcClient.canvas.load.invoke({ canvasId: canvas.id }).catch(() => null)
		canvas.basedOn = board?.updatedAt ?? 0
		if (open !== canvas || !Array.isArray(board?.nodes) || !Array.isArray(board.edges) || !board.layers?.length) return

		const { agreed } = canvas
		const ours = shownDocument()
		const received = completeBoard(receiveBoard(board, ours.activeLayerId))
		const theirs = { ...keepUnchangedLists(received, agreed), activeLayerId: received.activeLayerId }
		canvas.agreed = theirs
		if (clear) return replaceDocument(theirs)
		const merged = mergeBoards(agreed, ours, theirs)
		if (isSameDocument(merged, ours)) return
		expectLoadedBoard()
		setBoard(merged)
		if (!hasSameRecords(merged, ours)) recordStep()
	}

	const listening = new AbortController()
	// Fires also when the window closes for good, where a save still arrives.
	window.addEventListener('pagehide', saveBeforeEnd, { signal: listening.signal })
	const stopListening = [
		() => listening.abort(),
		useCanvas.subscribe((now, before) => {
			if (open && !isSameDocument(now, before) && !isSameDocument(now, open.agreed)) saveSoon()
		}),
		onPush('canvas:changed', ({ canvasId, clear = false, savedBy }) => {
			if (savedBy !== thisPage) takeInOutsideChange(canvasId, clear)
		}),
	]

	return {
		openCanvas,
		end() {
			openings++
			saveBeforeEnd()
			open = undefined
			for (const stop of stopListening) stop()
		},
	}
}

function shownDocument(): Document {
	const { nodes, edges, layers, activeLayerId } = useCanvas.getState()
	return { nodes, edges, layers, activeLayerId }
}

function replaceDocument(document: Document): void {
	expectLoadedBoard()
	setBoard(document)
	setSelectedNodeIds([])
	setSelectedEdgeId(undefined)
	restartHistory()
}

const hasSameRecords = (a: Document, b: Document): boolean =>
	a.nodes === b.nodes && a.edges === b.edges && a.layers === b.layers

const isSameDocument = (a: Document, b: Document): boolean =>
	hasSameRecords(a, b) && a.activeLayerId === b.activeLayerId
