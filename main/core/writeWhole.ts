import { rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { newUuid } from '#shared'
import { renameWhenFree } from './renameWhenFree'

/** The ending of files that aren't complete yet. */
export const UNFINISHED = '.part'

/**
 * Incomplete files, which are deleted when the process ends. The user may have chosen their folder, and wouldn't notice
 * these hidden files there.
 */
const underWay = new Set<string>()
process.on('exit', () => {
	for (const path of underWay) {
		try {
			rmSync(path, { recursive: true, force: true })
		} catch {
			// Windows deletes no file that is still being written.
		}
	}
})

/**
 * Lets `write` make a file or folder under a temporary name, which is renamed when it is complete. Until then, an
 * earlier file with the final name stays.
 */
export async function writeWhole(path: string, write: (unfinished: string) => Promise<unknown>): Promise<void> {
	// The temporary name doesn't include the final one, which may already be as long as the system allows.
	const unfinished = join(dirname(path), `.${process.pid}-${newUuid()}${UNFINISHED}`)
	underWay.add(unfinished)
	try {
		await write(unfinished)
		await renameWhenFree(unfinished, path)
	} catch (error) {
		await rm(unfinished, { recursive: true, force: true })
		throw error
	} finally {
		underWay.delete(unfinished)
	}
}
