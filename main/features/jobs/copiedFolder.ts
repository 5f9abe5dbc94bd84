import { createHash } from 'node:crypto'
import { statSync, writeFileSync } from 'node:fs'
import { folderMarkFile } from '../../core/paths'
import type { JobStore } from './jobStore'

const NOTE = `By this file Vellora notices that its data folder was copied, so that nothing is ordered twice.

Vellora 通过此文件识别数据文件夹是否为副本，以避免重复下单。
`

/**
 * The file's number and the time of its last change, as one number. Programs can't choose either, so no copy of the file has
 * the same ones, and neither has the file itself once a copy was written over it.
 */
function readMark(): number | undefined {
	const file = statSync(folderMarkFile, { throwIfNoEntry: false })
	if (!file) return undefined
	return createHash('sha256').update(`${file.ino} ${file.ctimeMs}`).digest().readInt32BE()
}

/**
 * Was the folder copied, or put back from a backup, since `keepFolderMark` was called? Records of earlier releases have no
 * mark, and count as those of this folder.
 */
export function isCopiedFolder({ folderMark }: Pick<JobStore, 'folderMark'>): boolean {
	return folderMark !== (readMark() ?? 0)
}

/** From now on the records belong to this folder. */
export async function keepFolderMark(store: Pick<JobStore, 'folderMark' | 'markFolder'>): Promise<void> {
	if (readMark() === undefined) writeFileSync(folderMarkFile, NOTE)
	const mark = readMark()!
	if (store.folderMark !== mark) await store.markFolder(mark)
}
