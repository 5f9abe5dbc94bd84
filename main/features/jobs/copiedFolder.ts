import { createHash } from 'node:crypto'
import { statSync, writeFileSync } from 'node:fs'
import { folderMarkFile, jobsDbFile } from '../../core/paths'
import type { JobStore } from './jobStore'

const NOTE = `By this file Vellora notices that its data folder was copied, so that nothing is ordered twice.

Vellora 通过此文件识别数据文件夹是否为副本，以避免重复下单。
`

/**
 * Stored in `jobs.db` in place of the mark while `folderMarkFile` is being written. If the app is killed meanwhile, the
 * folder doesn't count as a copy.
 */
const BEING_MARKED = 1

/**
 * Hashes the inode number of `folderMarkFile` and the time of its last change (`ctime`), because these aren't copied
 * with the file. Writing a copy over the file changes its `ctime` too. `more` is hashed with them.
 */
function hashMark(...more: number[]): number | undefined {
	const file = statSync(folderMarkFile, { throwIfNoEntry: false })
	if (!file) return undefined
	return createHash('sha256')
		.update([file.ino, file.ctimeMs, ...more].join(' '))
		.digest()
		.readInt32BE()
}

/**
 * The mark also depends on the inode number of the database. Many backup programs skip files whose size and time are
 * still the same, so they may put back the database but not `folderMarkFile`.
 */
const readMark = (database = jobsDbFile): number | undefined =>
	hashMark(statSync(database, { throwIfNoEntry: false })?.ino ?? 0)

/**
 * Whether the data folder seems to be a copy, for example from a backup. In a copy, the mark that `readMark` returns
 * isn't the one stored in `jobs.db`. Earlier releases have stored none, or one without the inode number of the database.
 */
export const isCopiedFolder = ({ folderMark }: Pick<JobStore, 'folderMark'>): boolean =>
	![BEING_MARKED, readMark() ?? 0, hashMark()].includes(folderMark)

/** Stores the mark of this data folder in `jobs.db`, unless it is there. */
export async function keepFolderMark(store: Pick<JobStore, 'folderMark' | 'markFolder'>): Promise<void> {
	if (store.folderMark === readMark()) return
	await store.markFolder(BEING_MARKED)
	// Writing an existing file again gives it another mark, so that the one in an older backup no longer fits.
	writeFileSync(folderMarkFile, NOTE)
	await store.markFolder(readMark()!)
}

/** The mark for a new database that takes the place of a damaged one. That doesn't make the folder a copy. */
export const markAfterRescue = (folderMark: unknown, damaged: string, database: string): unknown =>
	folderMark === readMark(damaged) ? readMark(database) : folderMark
