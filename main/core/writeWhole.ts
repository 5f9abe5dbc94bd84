import { rmSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { newUuid } from '#shared'

/** What the names of files end in that are not whole yet. */
export const UNFINISHED = '.part'

/** People may have chosen the folder, and would never see what is left there. */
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

/** Has a file or folder written beside its place. It stands under its name only when it is whole; until then the former one does. */
export async function writeWhole(path: string, write: (unfinished: string) => Promise<unknown>): Promise<void> {
	// Not behind the file's own name, which may be as long as the system allows.
	const unfinished = join(dirname(path), `.${process.pid}-${newUuid()}${UNFINISHED}`)
	underWay.add(unfinished)
	try {
		await write(unfinished)
		await rename(unfinished, path)
	} catch (error) {
		await rm(unfinished, { recursive: true, force: true })
		throw error
	} finally {
		underWay.delete(unfinished)
	}
}
