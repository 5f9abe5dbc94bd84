/*
 * Keeps copies of the open canvas's board as JSON files, one per snapshot, and can list them or
 * write one back. Each file holds the summary beside the board, so there is no index to maintain,
 * but listing reads every file. Creating a snapshot also deletes those beyond the newest 30.
 */
import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { type Board, newUuid } from '#shared'
import { readJsonValue, writeJsonFile } from '../../core/jsonFile'
import { canvasSnapshotsDir } from '../../core/paths'
import { readBoardFile, writeBoardFile } from './store'

const SNAPSHOT_KEEP = 30
const UNTITLED = 'Untitled snapshot'

export interface SnapshotSummary {
	id: string
	label: string
	/** Milliseconds since 1970. */
	createdAt: number
	nodeCount: number
}

interface Snapshot extends SnapshotSummary {
	board: Board
}

const fileOf = (id: string): string => join(canvasSnapshotsDir, `${id}.json`)
/**
 * The id becomes part of a path. Without slashes and dots it can't lead out of the snapshot
 * folder.
 */
const isSnapshotId = (id: string): boolean => /^[\da-f-]{1,64}$/i.test(id)

/**
 * Returns a list so that `flatMap` drops files without an id or a numeric time, which the sorting
 * needs.
 */
const summaryOf = ({ id, label, createdAt, nodeCount }: Partial<Snapshot>): SnapshotSummary[] =>
	id && typeof createdAt === 'number' ? [{ id, label: label || UNTITLED, createdAt, nodeCount: nodeCount || 0 }] : []

/** Stores a copy of the open canvas as it was last saved. */
export async function createSnapshot(label: string): Promise<SnapshotSummary> {
	const board = await readBoardFile()
	if (!board) throw new Error('no active canvas board to snapshot')
	const summary = { id: newUuid(), label: label || UNTITLED, createdAt: Date.now(), nodeCount: board.nodes.length }
	await writeJsonFile(fileOf(summary.id), { ...summary, board } satisfies Snapshot)
	// If this fails, the next snapshot tries again.
	await removeOldest().catch(() => {})
	return summary
}

/** Newest first. */
export async function listSnapshots(): Promise<SnapshotSummary[]> {
	const names = (await readdir(canvasSnapshotsDir).catch(() => [])).filter((name) => name.endsWith('.json'))
	const snapshots = await Promise.all(names.map((name) => readJsonValue(join(canvasSnapshotsDir, name))))
	return snapshots
		.flatMap((snapshot) => summaryOf((snapshot ?? {}) as Partial<Snapshot>))
		.sort((a, b) => b.createdAt - a.createdAt)
}

async function removeOldest(): Promise<void> {
	// With 32 snapshots, the two oldest go. The ids come from the files' contents, not from their
	// names, so each is checked before a path is made of it.
	const old = (await listSnapshots()).slice(SNAPSHOT_KEEP)
	for (const { id } of old) if (isSnapshotId(id)) await rm(fileOf(id), { force: true })
}

/** Restores the open canvas from a snapshot. */
export async function restoreSnapshot(id: string): Promise<void> {
	if (!isSnapshotId(id)) throw new Error(`invalid snapshot id: ${id}`)
	const snapshot = (await readJsonValue(fileOf(id))) as Snapshot | null
	if (!snapshot) throw new Error(`snapshot "${id}" cannot be read`)
	if (!snapshot.board) throw new Error(`snapshot "${id}" has no board`)
	// A snapshot doesn't record its canvas, so the board goes to whichever one is open now.
	await writeBoardFile(snapshot.board)
}
