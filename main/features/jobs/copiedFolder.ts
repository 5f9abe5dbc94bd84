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
 * Hashes the inode number of `folderMarkFile` and the time of its last change (`ctime`), because these aren't copied
 * with the file. Writing a copy over the file changes its `ctime` too.
 */
function readMark(): number | undefined {
	const file = statSync(folderMarkFile, { throwIfNoEntry: false })
	if (!file) return undefined
	return createHash('sha256').update(`${file.ino} ${file.ctimeMs}`).digest().readInt32BE()
}

/**
 * Says whether the data folder seems to be a copy, for example from a backup, because its mark isn't the one that the
 * job records hold. Records of earlier releases hold none, so they only count as a copy if there is a mark file.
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
