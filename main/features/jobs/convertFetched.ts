import { rm } from 'node:fs/promises'
import { basename } from 'node:path'
import type { JobRecord } from '#shared'
import { assetPathOf } from '../../core/assetPath'
import { type JobInput, textsOf } from './jobInput'
import type { StepOutcome } from './stepTools'

/**
 * Makes a copy of a film in a format that browsers can show. `undefined` if that isn't possible. Rejects only when the
 * signal fires or the app ends.
 */
export type FilmConverter = (path: string, signal: AbortSignal) => Promise<{ fileId: string; path: string } | undefined>

let converter: FilmConverter

/** The feature `media` sets its converter here, because jobs must not import that feature. */
export const setFilmConverter = (convert: FilmConverter): void => {
	converter = convert
}

export const convertFilm: FilmConverter = (path, signal) => converter(path, signal)

/** Whether a film is in H.265, which browsers can't show on many computers. */
export function isHevc({ buffer, byteOffset, byteLength }: Uint8Array): boolean {
	const film = Buffer.from(buffer, byteOffset, byteLength)
	// In an MP4 file a box called "stsd" describes each track. The track's format stands 16 bytes after the beginning of
	// the box's name.
	for (let at = film.indexOf('stsd'); at >= 0; at = film.indexOf('stsd', at + 1)) {
		if (['hvc1', 'hev1'].includes(film.toString('latin1', at + 16, at + 20))) return true
	}
	return false
}

/**
 * Keeps a job active whose films are still to be converted, and stores the films in `result.fetched`, where pages don't
 * look for results. If the app is killed meanwhile, its next run converts them without asking the vendor again.
 */
export const convertNext = ({ patch }: StepOutcome): StepOutcome => ({
	patch: { ...patch, status: 'active', progress: 95, result: { fetched: patch.result } },
	delayMs: 0,
})

/** The result of a job whose films were fetched, but not converted yet. */
export const fetchedOf = ({ status, result }: JobRecord): JobInput | undefined =>
	status === 'active' ? (result?.fetched as JobInput | undefined) : undefined

export const endWith = (result: JobInput): StepOutcome => ({ patch: { status: 'completed', progress: 100, result } })

const APP_ENDS_MS = 2000

/** Converts the films that a job has fetched, and ends the job. A film that can't be converted stays as it is. */
export async function convertFetched(
	fetched: JobInput,
	convertFilm: FilmConverter,
	signal: AbortSignal,
): Promise<StepOutcome> {
	const replaced: string[] = []
	let result = JSON.stringify(fetched)
	try {
		for (const [index, fileId] of textsOf(fetched.fileIds).entries()) {
			const path = assetPathOf(textsOf(fetched.assetUrls)[index]!)!
			const copy = await convertFilm(path, signal)
			if (!copy) continue
			// Replaced in the whole text, because the path and the URL also contain the file's name.
			result = result.replaceAll(basename(path), basename(copy.path)).replaceAll(fileId, copy.fileId)
			replaced.push(path)
		}
	} catch (error) {
		signal.throwIfAborted()
		console.error('[jobs] a film is converted in the next run of the app:', error)
		return { patch: { status: 'active' }, delayMs: APP_ENDS_MS }
	}
	return {
		...endWith(JSON.parse(result)),
		onWritten: async () => {
			await Promise.all(replaced.map((path) => rm(path, { force: true })))
		},
	}
}
