import { type Board, keepUnchangedLists, type LostBoard, newUuid, type Viewport } from '#shared'
import { holdFiles } from '../../core/heldFiles'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { reportUiError } from '../../frame/reportUiError'
import { BoardCopy } from '../../frame/windows/boardCopy'
import { noteFailedSave } from '../../frame/windows/saveNote'
import { expectLoadedBoard } from '../host-api/canvasEvents'
import { openBoard, receiveBoard } from '../schemas/receiveBoard'
import {
	type Document,
	setBoard,
	setCamera,
	setSelectedEdgeId,
	setSelectedNodeIds,
	showBoard,
	useCamera,
	useCanvas,
} from '../store'
import { stopCamera } from '../view/camera'
import { finishArranging } from './actions/arrangeNodes'
import { setFirstView } from './actions/moveView'
import { completeBoard } from './completeBoard'
import { recordStep, restartHistory } from './steps'
import { useWorkspace } from './useWorkspace'

const AUTOSAVE_DELAY_MS = 400
/** An autosave waits for a pause in the edits, but no longer than this, because some users type without a pause. */
const AUTOSAVE_LATEST_MS = 2000
const LOAD_RETRY_MS = 2000

export interface DocumentLife {
	/** Saves the open canvas and shows another one. A later call overtakes an earlier one. */
	openCanvas(canvasId: string, projectId?: string): Promise<void>
	end(): void
}

let saveNow = async () => {}

/** Saves the open canvas at once. Fulfilled when that has worked, or failed. */
export const saveCanvasNow = (): Promise<void> => saveNow()

const underWay = new Set<Promise<unknown>>()

/** Keeps the canvas open until `work` has ended, because `work` changes its nodes. */
export function keepOpenFor<Result>(work: Promise<Result>): Promise<Result> {
	underWay.add(work)
	const end = () => underWay.delete(work)
	work.then(end, end)
	return work
}

/**
 * Loads and saves the open canvas. If loading a board fails, nothing is saved in its place. What other windows save is
 * merged with the unsaved edits of this one, unless the board was cleared there.
 */
export function startDocumentLife(): DocumentLife {
	const thisPage = newUuid()
	/** Where the view stood on each canvas that was left. */
	const views = new Map<string, Viewport>()
	let open: BoardCopy<Document> | undefined
	let openings = 0
	let timer = 0
	let willHold = false
	/** The main process may hold unsaved changes, see `holdChanges`. A save has to follow, even if they were undone. */
	let isHeld = false
	let saveBy = 0
	let saving: Promise<unknown> = Promise.resolve()
	let outsideChange: { clear: boolean } | undefined
	let reloading: Promise<void> | undefined

	const hasUnsaved = () => isHeld || (open !== undefined && !isSameDocument(shownDocument(), open.agreed))

	function saveSoon(): void {
		isHeld = true
		if (!willHold) queueMicrotask(holdChanges)
		willHold = true
		const now = performance.now()
		if (timer === 0) saveBy = now + AUTOSAVE_LATEST_MS
		clearTimeout(timer)
		timer = window.setTimeout(
			() => {
				timer = 0
				// Another window's change is being read, and a save now would undo it.
				if (!reloading) save('canvas.save.autosave')
			},
			Math.min(AUTOSAVE_DELAY_MS, saveBy - now),
		)
	}

	/**
	 * Hands the unsaved changes to `BoardCopy.hold`, so that the main process can save them if a crash ends this page.
	 */
	function holdChanges(): void {
		willHold = false
		if (isHeld) open?.hold(shownDocument())
	}

	/**
	 * Saves the open board. If another window was first, merges that board and saves again. With `isLast`, the main
	 * process merges the two, because this page may be gone by then.
	 */
	function save(context: string, { isLast = false } = {}): void {
		clearTimeout(timer)
		timer = 0
		isHeld = false
		const canvas = open
		if (!canvas) return
		const saved = canvas.save(shownDocument(), { context, isLast }).then(
			(outcome) => {
				if (open !== canvas) return
				if (outcome === 'overtaken') takeInOutsideChange(canvas.canvasId)
				// Another save has to follow if another window was first, or if the user has undone the change meanwhile.
				if (outcome !== 'failed' && timer === 0 && hasUnsaved()) saveSoon()
			},
			(refusal) => noteFailedSave(canvas.canvasId, refusal, context),
		)
		saving = Promise.all([saving, saved])
	}

	/**
	 * Saves the open board, and waits until that is done. If another window was first, merges that board and saves again.
	 */
	async function saveAll(context: string): Promise<void> {
		do {
			await reloading
			if (hasUnsaved()) save(context)
			await saving
		} while (reloading)
	}
	saveNow = () => saveAll('canvas.save.autosave')

	function saveBeforeEnd(): void {
		// Some fields only store their text when they lose the focus.
		if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
		finishArranging()
		if (hasUnsaved()) save('canvas.save.autosave', { isLast: true })
	}

	async function openCanvas(canvasId: string, projectId?: string): Promise<void> {
		const opening = ++openings
		const isOvertaken = () => opening !== openings
		finishArranging()
		stopCamera()
		if (open) views.set(open.canvasId, useCamera.getState())
		useWorkspace.setState({ isOpen: false })
		while (underWay.size > 0) await Promise.allSettled(underWay)
		await saveAll('canvas.save.switch')

		for (let tries = 0; !isOvertaken(); tries++) {
			try {
				const openedAs = newUuid()
				const board = await ipcClient.canvas.load.invoke({ canvasId, openedAs })
				if (isOvertaken()) return
				show(copyOf(canvasId, board, openedAs), projectId)
				return
			} catch (error) {
				if (isOvertaken()) return
				if (tries === 0) {
					sayLoadFailed(error)
					closeDocument()
				}
				await new Promise((resolve) => setTimeout(resolve, LOAD_RETRY_MS))
			}
		}
	}

	function copyOf(canvasId: string, board: Board | LostBoard | null, openedAs: string): BoardCopy<Document> {
		const completed = board?.nodes && completeBoard(board)
		const document = openBoard(completed, useCanvas.getState().activeLayerId)
		if (!completed || completed !== board) return new BoardCopy(thisPage, canvasId, document, board?.updatedAt)
		const opened = { content: completed, savedAs: openedAs }
		const kept = { ...document, ...keepUnchangedLists(document, completed) }
		return new BoardCopy(thisPage, canvasId, kept, completed.updatedAt, opened)
	}

	/** Closes the open board. Saves it once more, because results may have arrived while the next one was loading. */
	function leaveDocument(): void {
		if (hasUnsaved()) save('canvas.save.switch', { isLast: true })
		open = undefined
	}

	function show(copy: BoardCopy<Document>, projectId: string | undefined): void {
		const { canvasId } = copy
		leaveDocument()
		open = copy
		replaceDocument(copy.agreed)
		const view = views.get(canvasId)
		if (view) setCamera(view)
		else setFirstView()
		// Stores what was repaired after loading.
		saveSoon()
		useWorkspace.setState({ isOpen: true, canvasId, projectId, hasLoadFailed: false })
	}

	/** Shows an empty board after a failed load, because the old one must not stay there under the new canvas's name. */
	function closeDocument(): void {
		leaveDocument()
		replaceDocument(openBoard(null))
		useWorkspace.setState({ hasLoadFailed: true })
	}

	function takeInOutsideChange(canvasId: string | null, clear = false): void {
		if (!open || canvasId !== open.canvasId) return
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
		await canvas
			.readTheirs((board) => {
				if (open === canvas) showOutsideChange(canvas, board, clear)
			})
			.catch((error) => console.error('[canvas] the change of another window is not shown:', error))
	}

	function showOutsideChange(canvas: BoardCopy<Document>, board: Board, clear: boolean): void {
		const theirs = receiveBoard(completeBoard(board), useCanvas.getState().activeLayerId)
		finishArranging()
		const ours = shownDocument()
		const merged = canvas.merge(ours, theirs)
		if (clear) replaceDocument(canvas.agreed)
		else if (!isSameDocument(merged, ours)) {
			expectLoadedBoard()
			setBoard(merged)
			if (!hasSameRecords(merged, ours)) recordStep()
		}
	}

	const listening = new AbortController()
	// `pagehide` also fires when the window closes for good. A save that is sent then still reaches the main process.
	window.addEventListener('pagehide', saveBeforeEnd, { signal: listening.signal })
	const stopListening = [
		() => listening.abort(),
		holdFiles(async () => {
			await saveNow()
			return shownDocument()
		}),
		useCanvas.subscribe((now, before) => {
			if (open && !isSameDocument(now, before) && hasUnsaved()) saveSoon()
		}),
		onPush('canvas:changed', ({ canvasId, clear, savedBy }) => {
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

const sayLoadFailed = (error: unknown): void =>
	reportUiError(error, { context: 'canvas.load', userMessage: translateStored('errors.canvasLoadFailed') })

function shownDocument(): Document {
	const { nodes, edges, layers, activeLayerId } = useCanvas.getState()
	return { nodes, edges, layers, activeLayerId }
}

function replaceDocument(document: Document): void {
	expectLoadedBoard()
	showBoard(document)
	setSelectedNodeIds([])
	setSelectedEdgeId(undefined)
	restartHistory()
}

const hasSameRecords = (a: Document, b: Document): boolean =>
	a.nodes === b.nodes && a.edges === b.edges && a.layers === b.layers

const isSameDocument = (a: Document, b: Document): boolean =>
	hasSameRecords(a, b) && a.activeLayerId === b.activeLayerId
