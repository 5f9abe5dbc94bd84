import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { Subject } from 'rxjs'
import {
	type Board,
	type BoardChanges,
	type BoardIdSets,
	type CanvasNode,
	type LostBoard,
	layChanges,
	normalizeCanvasDoc,
} from '#shared'
import { noteDamaged } from '../../core/damagedFiles'
import { IpcError } from '../../core/errors'
import { queueFileTask } from '../../core/fileQueue'
import { keepCopy, readJsonFile } from '../../core/jsonFile'
import { dropKeptWrite, keptText, replaceFileInTheEnd } from '../../core/keptWrites'
import { canvasBoardFile, canvasBoardFileOf, canvasIdOfBoardFile, userDataDir } from '../../core/paths'
import { savesWhole } from './boardSchema'

/** The id of the open canvas, which is used if a caller names none. `projects.ts` sets this function. */
let activeCanvasId: () => string | null = () => null
export const setActiveCanvasSource = (source: () => string): void => {
	activeCanvasId = source
}

const boardPathOf = (canvasId: string | null): string => (canvasId ? canvasBoardFileOf(canvasId) : canvasBoardFile)

const deletedBoardPaths = new Set<string>()

/** Which page saves a board, and what its copy is based on. */
export interface BoardOrigin {
	savedBy?: string
	/** The `updatedAt` of the board that the page had loaded. 0 if there was none. */
	basedOn?: number
	/** A name for this save. Later changes refer to it as `follows`. */
	savedAs?: string
	/** Called with the canvas id once the board is on disk. If the first write fails, that may be much later. */
	onWritten?(canvasId: string | null): void
}

interface Version {
	updatedAt: number
	savedBy?: string
}

/** The version of each board that was last read or saved, by path. It may not be on disk yet. */
const versions = new Map<string, Version>()

/** The board to which changes can be applied. Only one is kept, because boards may be large. */
let lastSaved: { version: Version; savedAs: string; board: Board } | undefined

/** Emits boards that were written to disk. */
export const writtenBoards = new Subject<{ canvasId: string | null; board: Board }>()

/** The board to save is based on one that was replaced since. */
export class StaleBoardError extends Error {}

/**
 * Loads the board of a canvas, or of the open one if none is named. Returns `null` for a new canvas. The board isn't
 * checked, so `nodes` may be missing.
 *
 * A file that isn't valid JSON is copied, and the result is `null` too. Throws if that copy fails or if the file can't
 * be read, because the caller might overwrite the file otherwise.
 */
export const loadBoardFile = async (canvasId?: string): Promise<Board | null> => (await readBoard(canvasId)).board

/**
 * Like `loadBoardFile`, but returns a `LostBoard` for a damaged file. A page needs its `updatedAt` for the next save.
 */
export async function openBoardFile(canvasId?: string): Promise<Board | LostBoard | null> {
	const { board, keptAs } = await readBoard(canvasId)
	return keptAs && !Array.isArray(board?.nodes) ? { updatedAt: Number(board?.updatedAt) || 0 } : board
}

async function readBoard(canvasId?: string): Promise<{ board: Board | null; keptAs?: string }> {
	const path = boardPathOf(canvasId ?? activeCanvasId())
	const kept = keptText(path)
	if (kept) return { board: JSON.parse(kept) }
	const known = versions.get(path)
	const result = await readJsonFile(path)
	const board = result.kind === 'ok' ? (result.value as Board | null) : null
	const isWhole = result.kind !== 'corrupt' && savesWhole(board)
	const keptAs = result.kind === 'corrupt' ? result.backup : isWhole ? undefined : await keepForeignBoard(path)
	if (keptAs && !Array.isArray(board?.nodes)) noteDamaged(keptAs)
	const updatedAt = Number(board?.updatedAt) || 0
	// The file may not be the one that was written last, because users restore files while the app runs.
	if (known?.updatedAt !== updatedAt && versions.get(path) === known) versions.set(path, { updatedAt })
	if (keptAs === null) throw new IpcError('INTERNAL', `The board ${path} cannot be read`)
	return { board, keptAs }
}

/** Copies a board of another version, because the next save drops everything that this version doesn't know. */
function keepForeignBoard(path: string): Promise<string | null> {
	console.warn(`[canvas] ${path} holds more than a board of this version — keeping a copy`)
	return keepCopy(path)
}

/** Like `loadBoardFile`, for callers that only read. Returns `null` even if the file can't be read. */
export const readBoardFile = (canvasId?: string): Promise<Board | null> => loadBoardFile(canvasId).catch(() => null)

/**
 * Writes a whole board and returns the id of its canvas. `null` means the single board file of early versions, and
 * `undefined` that the canvas was deleted. Throws a `StaleBoardError` if this would undo what another page has saved.
 * Without `basedOn` this isn't checked. An error of the disk is thrown too, but the board counts as saved and is
 * written later.
 */
export async function writeBoardFile(
	board: Board,
	canvasId?: string,
	{ basedOn, ...origin }: BoardOrigin = {},
): Promise<string | null | undefined> {
	const id = canvasId ?? activeCanvasId()
	const path = boardPathOf(id)
	return queueFileTask(path, async () => {
		if (deletedBoardPaths.has(path)) return undefined
		const known = versions.get(path)
		const isOwn = origin.savedBy !== undefined && origin.savedBy === known?.savedBy
		if (known && basedOn !== undefined && basedOn !== known.updatedAt && !isOwn)
			throw new StaleBoardError(`The board ${path} has changed`)
		await replaceBoard(id, board, origin)
		return deletedBoardPaths.has(path) ? undefined : id
	})
}

/**
 * Applies changes to the save that they follow. Returns `false` if `lastSaved` is another save by now, so the page has
 * to save its whole board. If the page is about to end (`isLast`), the changes are applied to the stored board instead.
 */
export async function writeBoardChanges(
	changes: BoardChanges,
	canvasId: string,
	{ follows, isLast, ...origin }: Omit<BoardOrigin, 'basedOn'> & { follows?: string; isLast?: boolean },
): Promise<boolean> {
	const path = boardPathOf(canvasId)
	return queueFileTask(path, async () => {
		if (deletedBoardPaths.has(path)) return true
		const known = lastSaved?.savedAs === follows && lastSaved?.version === versions.get(path) ? lastSaved : undefined
		if (known) await replaceBoard(canvasId, layChanges(known.board, changes), origin)
		else if (isLast) {
			const board = normalizeCanvasDoc(await loadBoardFile(canvasId))
			await replaceBoard(canvasId, layChanges(board, changes), { onWritten: origin.onWritten })
		}
		return known !== undefined
	})
}

/** Lets a page send changes to the board that it has opened, unless the board has been saved since. */
export function holdOpened(canvasId: string, board: Board, savedAs: string): void {
	const version = versions.get(boardPathOf(canvasId))
	if (version && version.updatedAt === (Number(board.updatedAt) || 0)) lastSaved = { version, savedAs, board }
}

/** Call this only in a task of the file's own queue. */
async function replaceBoard(id: string | null, board: Board, { savedBy, savedAs, onWritten }: BoardOrigin) {
	const path = boardPathOf(id)
	// Even two writes within a millisecond get different times.
	const updatedAt = Math.max(Date.now(), (versions.get(path)?.updatedAt ?? 0) + 1)
	const version = { updatedAt, savedBy }
	const written = () => {
		onWritten?.(id)
		writtenBoards.next({ canvasId: id, board })
	}
	try {
		await replaceFileInTheEnd(path, JSON.stringify({ ...board, updatedAt }), written)
	} finally {
		versions.set(path, version)
		if (savedAs) lastSaved = { version, savedAs, board }
	}
}

/** Deletes the board for good: saves that come later, from windows that still show it, write nothing. */
export async function deleteBoardFile(canvasId: string): Promise<void> {
	try {
		const path = canvasBoardFileOf(canvasId)
		deletedBoardPaths.add(path)
		await queueFileTask(path, async () => {
			dropKeptWrite(path)
			await rm(path, { force: true })
		})
	} catch (error) {
		console.warn(`[canvas] the board of ${canvasId} could not be deleted`, error)
	}
}

/** The canvases that have a board on disk. The one that was changed last comes first. */
export async function canvasesOnDisk(): Promise<{ id: string; changedAt: number }[]> {
	const names = await readdir(userDataDir).catch((error) => {
		if (error.code === 'ENOENT') return []
		throw error
	})
	const canvases = await Promise.all(
		names.flatMap((name) => {
			const id = canvasIdOfBoardFile(name)
			return id ? stat(join(userDataDir, name)).then(({ mtimeMs }) => ({ id, changedAt: Math.round(mtimeMs) })) : []
		}),
	)
	return canvases.toSorted((a, b) => b.changedAt - a.changedAt)
}

/** The boards of all canvases, one after another, as they may be large. */
export async function* storedBoards(): AsyncGenerator<{ canvasId: string; nodes: Board['nodes'] }> {
	for (const { id: canvasId } of await canvasesOnDisk()) {
		const board = await loadBoardFile(canvasId)
		if (Array.isArray(board?.nodes)) yield { canvasId, nodes: board.nodes }
	}
}

/** Returns the ids that nodes on canvases other than the open one already have. */
export async function findIdsElsewhere(nodeIds: readonly string[]): Promise<string[]> {
	const openId = activeCanvasId()
	const taken = new Set<string>()
	for await (const { canvasId, nodes } of storedBoards())
		if (canvasId !== openId) for (const { id } of nodes) taken.add(id)
	return nodeIds.filter((id) => taken.has(id))
}

/**
 * The canvas for a node that an agent has planned, until the node is on the saved board. `canvasPlans.ts` sets this
 * function.
 */
export let findPlannedCanvasOf = (_nodeId: string): string | undefined => undefined
export const setPlannedCanvasSource = (source: typeof findPlannedCanvasOf): void => {
	findPlannedCanvasOf = source
}

/**
 * The board of the open canvas. It is usually still in memory from the last save, so a batch of orders doesn't read a
 * large file for each order.
 */
async function readOpenBoard(): Promise<Board | null> {
	const version = versions.get(boardPathOf(activeCanvasId()))
	return version && version === lastSaved?.version ? lastSaved.board : await readBoardFile()
}

interface NodePlace {
	/** Missing if the node may be on a canvas that can't be read. */
	canvasId?: string
	/** Also missing while only a plan of an agent has the node. */
	node?: CanvasNode
}

/**
 * Finds the canvas of a node. The open canvas comes first, because imported boards may have the same node ids.
 * `undefined` if neither a canvas nor a plan of an agent has the node.
 */
export async function findPlace(nodeId: string): Promise<NodePlace | undefined> {
	// Plans are searched before the boards. A plan is dropped once the saved board has its nodes, so in the other order a
	// node could be missed.
	const plannedId = findPlannedCanvasOf(nodeId)
	if (plannedId !== undefined) return { canvasId: plannedId }
	const isReadable = (board: Board | null): board is Board => Array.isArray(board?.nodes)
	const findIn = (board: Board | null) => (isReadable(board) ? board.nodes.find(({ id }) => id === nodeId) : undefined)
	const openId = activeCanvasId() ?? undefined
	const node = findIn(await readOpenBoard())
	if (node) return { canvasId: openId, node }
	let place: NodePlace | undefined
	for (const { id: canvasId } of await canvasesOnDisk()) {
		const board = await readBoardFile(canvasId)
		if (deletedBoardPaths.has(boardPathOf(canvasId))) continue
		const node = findIn(board)
		if (node) return { canvasId, node }
		if (!isReadable(board)) place = {}
	}
	return place
}

/** Whether a canvas or a plan of an agent has the node. A canvas that can't be read counts as having it. */
export const hasPlace = (nodeId: string): Promise<boolean> =>
	findPlace(nodeId).then(
		(place) => place !== undefined,
		() => true,
	)

/** The ids on a board, against which `checkCanvasOps` checks changes. */
export function boardIdSets(board: Board | null): BoardIdSets {
	const nodes = board?.nodes ?? []
	return {
		nodeIds: nodes.map((node) => node.id),
		edgeIds: (board?.edges ?? []).map((edge) => edge.id),
		parentOf: new Map(nodes.flatMap(({ id, parentId }) => (parentId ? [[id, parentId]] : []))),
	}
}
