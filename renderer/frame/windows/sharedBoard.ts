import { createStore } from 'zustand'
import { type Board, newUuid, sameJson } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { reportUiError } from '../reportUiError'
import { BoardCopy, isBoardShape } from './boardCopy'

export const EMPTY_BOARD: Board = { nodes: [], edges: [], layers: [] }

export type BoardChange = Board | ((board: Board) => Board)

export interface SharedBoardState {
	board: Board
	/** The first load has ended, successfully or not. */
	loaded: boolean
}

const sameBoardContent = (a: Board, b: Board): boolean =>
	sameJson([a.nodes, a.edges, a.layers], [b.nodes, b.edges, b.layers])

/**
 * A secondary window's copy of the open canvas, or of `fixedCanvasId`. After `start` it follows the changes made
 * elsewhere. Each change made here is saved at once, always to the canvas that the board was loaded from.
 */
export function createSharedBoard(fixedCanvasId?: string) {
	const store = createStore<SharedBoardState>(() => ({ board: EMPTY_BOARD, loaded: false }))
	const thisWindow = newUuid()
	let copy: BoardCopy<Board> | undefined
	let lastLoad = 0
	let loadUnderWay = 0
	let hasEnded = false
	let unfinishedSaves = 0
	let wasChangedMeanwhile = false

	async function load(): Promise<void> {
		const thisLoad = ++lastLoad
		loadUnderWay = thisLoad
		try {
			await loadAs(thisLoad)
		} finally {
			if (loadUnderWay === thisLoad) loadUnderWay = 0
		}
	}

	async function loadAs(thisLoad: number): Promise<void> {
		const canvasId = fixedCanvasId ?? (await ipcClient.canvas.manifest.get.invoke()).activeCanvasId
		const answer = await ipcClient.canvas.load.invoke({ canvasId })
		if (hasEnded || thisLoad !== lastLoad) return
		const isOtherCanvas = canvasId !== copy?.canvasId
		const board = isBoardShape(answer) ? answer : isOtherCanvas ? EMPTY_BOARD : undefined
		if (!board) return
		if (isOtherCanvas || !sameBoardContent(board, store.getState().board)) store.setState({ board })
		copy = new BoardCopy(thisWindow, canvasId, store.getState().board, board.updatedAt)
	}

	function refresh(): void {
		// The stored board is only read after the save, because the board that is being saved is newer.
		if (unfinishedSaves > 0) {
			wasChangedMeanwhile = true
			return
		}
		wasChangedMeanwhile = false
		load().catch((error) => reportUiError(error, { context: 'canvas.board.refresh' }))
	}

	async function save(copy: BoardCopy<Board>, board: Board, clear: boolean): Promise<boolean> {
		unfinishedSaves++
		try {
			for (let next = board; ; next = await takeInOutsideChange(copy)) {
				const outcome = await copy.save(next, { context: 'canvas.board.save', clear })
				if (outcome !== 'overtaken') return outcome === 'saved'
			}
		} catch (refusal) {
			store.setState({ board: copy.agreed })
			throw refusal
		} finally {
			unfinishedSaves--
			if (unfinishedSaves === 0 && wasChangedMeanwhile) refresh()
		}
	}

	/** Reads the board as another window has saved it, and adds the changes made here. */
	async function takeInOutsideChange(copy: BoardCopy<Board>): Promise<Board> {
		await copy.readTheirs((theirs) => store.setState({ board: copy.merge(store.getState().board, theirs) }))
		return store.getState().board
	}

	/**
	 * Returns `false` if the board couldn't be saved, which the user has been told by then. If the main process refuses
	 * the board itself, this throws, and the window shows the last saved board again.
	 */
	async function apply(change: BoardChange, clear: boolean): Promise<boolean> {
		if (!copy) await load()
		if (!copy) throw new Error('The canvas has not been loaded')
		const board = typeof change === 'function' ? change(store.getState().board) : change
		// A load under way would bring back the board without this change, so it is ignored and repeated after the save.
		wasChangedMeanwhile ||= loadUnderWay > 0
		lastLoad++
		store.setState({ board })
		return await save(copy, board, clear)
	}

	/** Returns whether the change was saved. The user has been told of a failure by then. */
	async function commit(change: BoardChange, { clear = false } = {}): Promise<boolean> {
		try {
			return await apply(change, clear)
		} catch (error) {
			reportUiError(error, { context: 'canvas.board.save', userMessage: translateStored('errors.canvasSaveFailed') })
			return false
		}
	}

	/** Like `commit`, but throws the reason of a failure, for callers that show it themselves. */
	async function change(change: BoardChange): Promise<void> {
		if (!(await apply(change, false))) throw new Error(translateStored('errors.canvasSaveFailed'))
	}

	/** The board as it is stored now. */
	async function readBoard(): Promise<Board> {
		await load()
		if (!copy) throw new Error('The canvas has not been loaded')
		return store.getState().board
	}

	function start(): () => void {
		hasEnded = false
		load()
			.catch((error) =>
				reportUiError(error, { context: 'canvas.board.load', userMessage: translateStored('errors.canvasLoadFailed') }),
			)
			.finally(() => store.setState({ loaded: true }))
		const stops = [
			onPush('canvas:changed', ({ savedBy }) => savedBy !== thisWindow && refresh()),
			onPush('canvas:activeChanged', refresh),
		]
		return () => {
			hasEnded = true
			for (const stop of stops) stop()
		}
	}

	return { store, commit, change, readBoard, start }
}
