import { rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { newUuid } from '#shared'

/** What the names of files end in that are not whole yet. */
export const UNFINISHED = '.part'

/** Has a file or folder written beside its place. It stands under its name only when it is whole; until then the former one does. */
export async function writeWhole(path: string, write: (unfinished: string) => Promise<unknown>): Promise<void> {
	// Not behind the file's own name, which may be as long as the system allows.
	const unfinished = join(dirname(path), `.${process.pid}-${newUuid()}${UNFINISHED}`)
	try {
		await write(unfinished)
		await rename(unfinished, path)
	} catch (error) {
		await rm(unfinished, { recursive: true, force: true })
		throw error
	}
}
