import { createHash } from 'node:crypto'
import { statSync, writeFileSync } from 'node:fs'
import { folderMarkFile } from '../../core/paths'
import type { JobStore } from './jobStore'

const NOTE = `By this file Vellora notices that its data folder was copied, so that nothing is ordered twice.

Vellora 通过此文件识别数据文件夹是否为副本，以避免重复下单。
`

/** Stored in the job records while the mark file is being created, because the app may be killed meanwhile. */
const BEING_MARKED = 1

/**
 * Hashes the inode number of `folderMarkFile` and the time of its last change. No program can choose these, so the hash
 * differs in every copy of the file, and also once a copy was written over the file.
 */
function readMark(): number | undefined {
	const file = statSync(folderMarkFile, { throwIfNoEntry: false })
	if (!file) return undefined
	return createHash('sha256').update(`${file.ino} ${file.ctimeMs}`).digest().readInt32BE()
}

/**
 * Says whether the data folder was copied, or restored from a backup, since `keepFolderMark` was called. The job
 * records of earlier releases hold no mark, so they count as those of this folder.
 */
export function isCopiedFolder({ folderMark }: Pick<JobStore, 'folderMark'>): boolean {
	return folderMark !== BEING_MARKED && folderMark !== (readMark() ?? 0)
}

/** Stores the mark of this folder in its job records. */
export async function keepFolderMark(store: Pick<JobStore, 'folderMark' | 'markFolder'>): Promise<void> {
	if (readMark() === undefined) {
		await store.markFolder(BEING_MARKED)
		writeFileSync(folderMarkFile, NOTE)
	}
	const mark = readMark()!
	if (store.folderMark !== mark) await store.markFolder(mark)
}
