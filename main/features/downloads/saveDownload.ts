import { mkdir, open, rm, writeFile } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { newUuid } from '#shared'
import { renameWhenFree } from '../../core/renameWhenFree'

/** File names can have 255 bytes, and a character may need four of them. */
const LONGEST_STEM = 50

/**
 * Saves a new file in the folder and returns its path. If the name is taken, a number is added. The file at this path
 * stays empty until the content is complete.
 */
export async function saveDownload(folder: string, name: string, content: Uint8Array): Promise<string> {
	await mkdir(folder, { recursive: true })
	const path = await takeName(folder, name)
	const unfinished = `${path}.${newUuid().slice(0, 8)}.part`
	try {
		await writeFile(unfinished, content, { flush: true })
		await renameWhenFree(unfinished, path)
		return path
	} catch (error) {
		await Promise.all([unfinished, path].map((left) => rm(left, { force: true })))
		throw error
	}
}

/** Finds a free name, and reserves it with an empty file until the content is written. */
async function takeName(folder: string, wanted: string): Promise<string> {
	// biome-ignore lint/suspicious/noControlCharactersInRegex: no file name may hold them
	const { name, ext } = parse(wanted.replace(/[\\/:*?"<>|\0-\x1F]/g, '_'))
	const stem = [...name].slice(0, LONGEST_STEM).join('').trim()
	for (let number = 0; ; number++) {
		const path = join(folder, `${stem}${number > 0 ? ` (${number})` : ''}${ext}`)
		try {
			await (await open(path, 'wx')).close()
			return path
		} catch (error) {
			if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
		}
	}
}
