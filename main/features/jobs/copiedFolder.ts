import { createHash } from 'node:crypto'
import { statSync, writeFileSync } from 'node:fs'
import { folderMarkFile } from '../../core/paths'
import type { JobStore } from './jobStore'

const NOTE = `By this file Vellora notices that its data folder was copied, so that nothing is ordered twice.

Vellora 通过此文件识别数据文件夹是否为副本，以避免重复下单。
`

/**
 * Stored in `jobs.db` in place of the mark while `folderMarkFile` is being created. If the app is killed meanwhile, the
 * folder doesn't count as a copy.
 */
const BEING_MARKED = 1

/**
 * Hashes the inode number of `folderMarkFile` and the time of its last change (`ctime`), because these aren't copied
 * with the file. Writing a copy over the file changes its `ctime` too.
 */
function readMark(): number | undefined {
	const file = statSync(folderMarkFile, { throwIfNoEntry: false })
	if (!file) return undefined
	return createHash('sha256').update(`${file.ino} ${file.ctimeMs}`).digest().readInt32BE()
}

/**
 * Whether the data folder seems to be a copy, for example from a backup. In a copy, the mark that `readMark` returns
 * isn't the one stored in `jobs.db`. Folders of earlier releases have neither mark, so they don't count as copies.
 */
export function isCopiedFolder({ folderMark }: Pick<JobStore, 'folderMark'>): boolean {
	return folderMark !== BEING_MARKED && folderMark !== (readMark() ?? 0)
}

/** Stores the mark of this data folder in `jobs.db`. Creates `folderMarkFile` first if it is missing. */
export async function keepFolderMark(store: Pick<JobStore, 'folderMark' | 'markFolder'>): Promise<void> {
	if (readMark() === undefined) {
		await store.markFolder(BEING_MARKED)
		writeFileSync(folderMarkFile, NOTE)
	}
	const mark = readMark()!
	if (store.folderMark !== mark) await store.markFolder(mark)
}
