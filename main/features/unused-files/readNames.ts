import { createReadStream } from 'node:fs'
import { readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure, mimeForName, reason } from '#shared'
import { isJson } from '../../core/jsonFile'
import { setAsideAt, userDataDir } from '../../core/paths'

export const MONTH_MS = 30 * 86_400_000

/**
 * Files and folders that aren't searched for ids. The job records, the asset index and the logs of agents also name
 * files that aren't needed any more. Pages report what they store in `browser/` themselves (`askPages`). The other
 * folders need no assets, and broken links there would make the search fail.
 */
const NOT_COUNTED =
	/^(asset-index\.json|(orphaned-)?jobs\.|agent-workspace\/jobs\/|(asset-thumbs|browser|outside|profiles|updates|versions)\/)/
/** Folders with files that other programs may have written. Links there may be broken, and JSON may have comments. */
const OF_OTHERS = /^(agent-workspace|plugins|assets|\..*)\//
const MEDIA = /^(image\/(?!svg)|video|audio)/
const MODEL = /\.(glb|fbx|obj|bin)$/i

const CHUNK_BYTES = 1 << 20
const UUID_LENGTH = 36

/**
 * The texts in the data folder that are searched for ids of needed files. Throws if a text can't be read completely,
 * because the rest of it may contain more ids.
 */
export async function* storedTexts(folder = ''): AsyncGenerator<string> {
	const reading = readdir(join(userDataDir, folder), { withFileTypes: true })
	for (const entry of await unlessUnreadable(folder, reading.catch(unlessGone([])))) {
		const name = folder + entry.name
		const isLink = entry.isSymbolicLink()
		if (isLink && OF_OTHERS.test(name)) continue
		// A link may lead to a folder that the user has moved to another disk. This throws if that disk is missing.
		const kind = isLink ? await unlessUnreadable(name, stat(join(userDataDir, name))) : entry
		if (kind.isDirectory()) {
			if (!NOT_COUNTED.test(`${name}/`)) yield* storedTexts(`${name}/`)
		} else if (kind.isFile()) yield* readTexts(name)
	}
}

/** Throws if this is a damaged file that was set aside within the last month, because some of its ids may be lost. */
export async function refuseDamaged(name: string): Promise<void> {
	const asideAt = setAsideAt(name)
	if (asideAt === undefined || Date.now() - asideAt > MONTH_MS || isJson(await readText(name))) return
	throw new Failure(reason('unusedDamaged', { file: name }))
}

async function* readTexts(name: string): AsyncGenerator<string> {
	await refuseDamaged(name)
	if (NOT_COUNTED.test(name) || MEDIA.test(mimeForName(name)) || MODEL.test(name)) return
	if (!name.endsWith('.json') || OF_OTHERS.test(name)) return yield* piecesOf(name)
	const text = await readText(name)
	if (!isJson(text)) throw new Failure(reason('unusedUnreadable', { file: name }))
	yield text
}

const readText = (name: string): Promise<string> =>
	unlessUnreadable(name, readFile(join(userDataDir, name), 'utf8').catch(unlessGone('null')))

/**
 * Reads a file in pieces, because it may be larger than the memory. The pieces overlap, so that no id is cut in two.
 */
async function* piecesOf(name: string): AsyncGenerator<string> {
	let rest = ''
	const stream = createReadStream(join(userDataDir, name), { encoding: 'latin1', highWaterMark: CHUNK_BYTES })
	try {
		for await (const chunk of stream) {
			// Some Windows programs write two bytes a character, and every other byte is zero.
			const text: string = rest + chunk.replaceAll('\0', '')
			yield text
			rest = text.slice(1 - UUID_LENGTH)
		}
	} catch (error) {
		await unlessUnreadable(name, Promise.reject(error).catch(unlessGone(undefined)))
	}
}

/** Returns `nothing` if the file was deleted since its folder was read. Throws all other errors. */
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
