import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { Subject } from 'rxjs'
import {
	type Board,
	type BoardChanges,
	type BoardIdSets,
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

/** Names the canvas that is meant when a caller names none; the canvas manifest registers itself here. */
let activeCanvasId: () => string | null = () => null
export const setActiveCanvasSource = (source: () => string): void => {
	activeCanvasId = source
}

const boardPathOf = (canvasId: string | null): string => (canvasId ? canvasBoardFileOf(canvasId) : canvasBoardFile)

const deletedBoardPaths = new Set<string>()

/** Who saves, and the `updatedAt` of the board that the copy was made from. */
export interface BoardOrigin {
	savedBy?: string
	/** 0 when there was no board yet. */
	basedOn?: number
	/** A name of this very save, which changes to it can give. */
	savedAs?: string
	/** Called with the canvas id once the board is on disk, which may be long after a write that has failed. */
	onWritten?(canvasId: string | null): void
}

interface Version {
	updatedAt: number
	savedBy?: string
}

/** Each board as last read or saved; the disk may not have taken it yet. */
const versions = new Map<string, Version>()

/** What changes can be laid over. Only one is held, as boards may be large. */
let lastSaved: { version: Version; savedAs: string; board: Board } | undefined

/** Each board once it is on disk. */
export const writtenBoards = new Subject<{ canvasId: string | null; board: Board }>()

/** The board was made from one that another page has replaced since. */
export class StaleBoardError extends Error {}

/**
 * The board of a canvas, the active one when none is named; null for a new canvas or a damaged file that was kept
 * aside. Fails when there is a board that cannot be read: whoever took it for an empty one would save over it.
 */
export const loadBoardFile = async (canvasId?: string): Promise<Board | null> => (await readBoard(canvasId)).board

/** The same for a page, which learns when the file was written that it doesn't show. */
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
	// Not always the one that was written last: people restore files while the app runs.
	if (known?.updatedAt !== updatedAt && versions.get(path) === known) versions.set(path, { updatedAt })
	if (keptAs === null) throw new IpcError('INTERNAL', `The board ${path} cannot be read`)
	return { board, keptAs }
}

/** Of a file of another version only what this one knows survives the next save. */
function keepForeignBoard(path: string): Promise<string | null> {
	console.warn(`[canvas] ${path} holds more than a board of this version — keeping a copy`)
	return keepCopy(path)
}

/** The same for callers that only look: null also when the board cannot be read. */
export const readBoardFile = (canvasId?: string): Promise<Board | null> => loadBoardFile(canvasId).catch(() => null)

/**
 * Writes the board whole and answers the id of its canvas: null for the single board file of early versions, which
 * stands in until a canvas is known, undefined when the canvas was deleted meanwhile and nothing was written. Fails with
 * a `StaleBoardError` when it would undo what another page has saved; a board of unknown origin is always written. When
 * it fails because of the disk, the board counts as saved all the same: it is what loads give, and is written later.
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
 * Lays changes over the save that they follow, and answers whether that was the last one. If it wasn't, nothing is
 * written, unless the page has no time left to send all: then they are laid over what there is.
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

/** Lets changes follow what a page has opened, unless the board has been saved since. */
export function holdOpened(canvasId: string, board: Board, savedAs: string): void {
	const version = versions.get(boardPathOf(canvasId))
	if (version && version.updatedAt === (Number(board.updatedAt) || 0)) lastSaved = { version, savedAs, board }
}

/** For a task of the file's own queue. */
async function replaceBoard(id: string | null, board: Board, { savedBy, savedAs, onWritten }: BoardOrigin) {
	const path = boardPathOf(id)
	// Two writes within a millisecond still differ.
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

/** The canvases that have a board on disk, the one changed last first. */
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

/** Looks first in the canvas that is open: a board that was imported elsewhere has nodes of the same ids. */
export async function findCanvasOf(nodeId: string): Promise<string | undefined> {
	const holdsIt = (nodes: Board['nodes'] | undefined) => nodes?.some(({ id }) => id === nodeId) === true
	const open = await readBoardFile()
	if (holdsIt(open?.nodes)) return activeCanvasId() ?? undefined
	for await (const { canvasId, nodes } of storedBoards()) if (holdsIt(nodes)) return canvasId
	return undefined
}

/** Those of the ids that nodes of other canvases have than the open one. */
export async function findIdsElsewhere(nodeIds: readonly string[]): Promise<string[]> {
	const openId = activeCanvasId()
	const taken = new Set<string>()
	for await (const { canvasId, nodes } of storedBoards())
		if (canvasId !== openId) for (const { id } of nodes) taken.add(id)
	return nodeIds.filter((id) => taken.has(id))
}

/** The canvas that a node will be on, once people agree to a plan; agents' plans register themselves here. */
export let findPlannedCanvasOf = (_nodeId: string): string | undefined => undefined
export const setPlannedCanvasSource = (source: typeof findPlannedCanvasOf): void => {
	findPlannedCanvasOf = source
}

/** The ids that a batch of canvas ops is checked against. */
export function boardIdSets(board: Board | null): BoardIdSets {
	const nodes = board?.nodes ?? []
	return {
		nodeIds: nodes.map((node) => node.id),
		edgeIds: (board?.edges ?? []).map((edge) => edge.id),
		parentOf: new Map(nodes.flatMap(({ id, parentId }) => (parentId ? [[id, parentId]] : []))),
	}
}
