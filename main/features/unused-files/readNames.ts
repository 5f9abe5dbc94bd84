import { createReadStream } from 'node:fs'
import { readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure, mimeForName, reason } from '#shared'
import { isJson } from '../../core/jsonFile'
import { setAsideAt, userDataDir } from '../../core/paths'

export const MONTH_MS = 30 * 86_400_000

/**
 * The records name all files that were ever made, and the index all that have a copy in a bucket. Browsers and versions of
 * the app name none, and leave links that lead nowhere and JSON with comments.
 */
const NOT_COUNTED =
	/^(asset-index\.json|(orphaned-)?jobs\.|agent-workspace\/jobs\/|(asset-thumbs|browser|outside|profiles|updates|versions)\/)/
/** Here lies what others have written: links that lead anywhere, and JSON with comments. */
const OF_OTHERS = /^(agent-workspace|plugins|assets|\..*)\//
const MEDIA = /^(image\/(?!svg)|video|audio)/
const MODEL = /\.(glb|fbx|obj|bin)$/i

const CHUNK_BYTES = 1 << 20
const UUID_LENGTH = 36

/**
 * Every text of the data folder that may name files which are still wanted, whatever it calls them. Fails when one can't be
 * read whole: nobody knows then what the rest of it names.
 */
export async function* storedTexts(folder = ''): AsyncGenerator<string> {
	const reading = readdir(join(userDataDir, folder), { withFileTypes: true })
	for (const entry of await unlessUnreadable(folder, reading.catch(unlessGone([])))) {
		const name = folder + entry.name
		const isLink = entry.isSymbolicLink()
		if (isLink && OF_OTHERS.test(name)) continue
		// People move whole folders to another disk, which may not be there today.
		const kind = isLink ? await unlessUnreadable(name, stat(join(userDataDir, name))) : entry
		if (kind.isDirectory()) {
			if (!NOT_COUNTED.test(`${name}/`)) yield* storedTexts(`${name}/`)
		} else if (kind.isFile()) yield* textsOf(name)
	}
}

/** Fails when the file was set aside within a month, and some of it is lost. */
export async function refuseDamaged(name: string): Promise<void> {
	const asideAt = setAsideAt(name)
	if (asideAt === undefined || Date.now() - asideAt > MONTH_MS || isJson(await readText(name))) return
	throw new Failure(reason('unusedDamaged', { file: name }))
}

async function* textsOf(name: string): AsyncGenerator<string> {
	await refuseDamaged(name)
	if (NOT_COUNTED.test(name) || MEDIA.test(mimeForName(name)) || MODEL.test(name)) return
	if (!name.endsWith('.json') || OF_OTHERS.test(name)) return yield* piecesOf(name)
	const text = await readText(name)
	if (!isJson(text)) throw new Failure(reason('unusedUnreadable', { file: name }))
	yield text
}

const readText = (name: string): Promise<string> =>
	unlessUnreadable(name, readFile(join(userDataDir, name), 'utf8').catch(unlessGone('null')))

/** Of a file that may be larger than the memory. No id is cut in two. */
async function* piecesOf(name: string): AsyncGenerator<string> {
	let rest = ''
	const stream = createReadStream(join(userDataDir, name), { encoding: 'latin1', highWaterMark: CHUNK_BYTES })
	try {
		for await (const chunk of stream) {
			// Some programs of Windows write two bytes a letter.
			const text: string = rest + chunk.replaceAll('\0', '')
			yield text
			rest = text.slice(1 - UUID_LENGTH)
		}
	} catch (error) {
		await unlessUnreadable(name, Promise.reject(error).catch(unlessGone(undefined)))
	}
}

/** What was deleted since its folder was read names nothing any more. */
const unlessGone =
	<Nothing>(nothing: Nothing) =>
	(error: NodeJS.ErrnoException): Nothing => {
		if (error.code === 'ENOENT') return nothing
		throw error
	}

async function unlessUnreadable<Answer>(file: string, reading: Promise<Answer>): Promise<Answer> {
	try {
		return await reading
	} catch (cause) {
		throw new Failure(reason('unusedUnreadable', { file: file || userDataDir }), { cause })
	}
}
