import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { BehaviorSubject, map, merge } from 'rxjs'
import { errorText, Failure, reason, uuidsIn, withDetail } from '#shared'
import { moveToBin } from '../../core/desktop'
import { assetThumbsDir } from '../../core/paths'
import { askedAssets } from '../assets/restoreIfLost'
import { writtenBoards } from '../canvas/store'
import { jobStore } from '../jobs/jobStore'
import { findUnused, heldTexts, type UnusedFile } from './findUnused'

/** If this many files in a row can't be moved, there seems to be no bin. Fewer may only be open in another program. */
const MOST_REFUSED = 3

/** How many of the files have been dealt with. `null` while none are being moved. */
export const progress = new BehaviorSubject<{ done: number; total: number } | null>(null)

let ending: AbortController | undefined
export const stopMoving = (): void => ending?.abort()

/**
 * Moves the unused files to the system's bin, and returns how many. Files that are shown meanwhile, or named in a
 * changed board or job, stay.
 */
export async function moveUnused({ withRecent }: { withRecent: boolean }): Promise<number> {
	if (ending) throw new Failure(reason('unusedMoving'))
	ending = new AbortController()
	const { signal } = ending
	const wanted = new Set<string>()
	const changes = merge(jobStore.changes, writtenBoards).pipe(map((change) => JSON.stringify(change)))
	const hearing = merge(askedAssets, changes).subscribe((text) => {
		for (const id of uuidsIn(text)) wanted.add(id)
	})
	try {
		const files = (await findUnused()).filter(({ isRecent }) => withRecent || !isRecent)
		const isWanted = (id: string) => wanted.has(id) || heldTexts().some((text) => text.includes(id))
		return await moveEach(files, (id) => !signal.aborted && !isWanted(id))
	} finally {
		hearing.unsubscribe()
		ending = undefined
		progress.next(null)
	}
}

async function moveEach(files: UnusedFile[], mayGo: (id: string) => boolean): Promise<number> {
	const copies = await readdir(assetThumbsDir).catch(() => [])
	let moved = 0
	let refused = 0
	for (const [done, { id, path }] of files.entries()) {
		progress.next({ done, total: files.length })
		if (!mayGo(id)) continue
		try {
			await moveToBin(path)
		} catch (error) {
			console.error(`[unused-files] ${path} could not be moved to the bin:`, error)
			if (++refused < MOST_REFUSED && files.length > refused) continue
			throw new Failure(withDetail(reason('noBin'), errorText(error)), { cause: error })
		}
		moved++
		refused = 0
		const small = copies.filter((name) => name.startsWith(`${id}@`))
		await Promise.all(small.map((name) => rm(join(assetThumbsDir, name), { force: true })))
	}
	return moved
}
