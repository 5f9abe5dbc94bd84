import { existsSync } from 'node:fs'
import { join } from 'node:path'
import * as z from 'zod'
import { errorText, Failure, newUuid, reason, withDetail } from '#shared'
import { throwIfEnded } from '../../core/programs'
import { resolveAssetFile } from '../assets/assetBytes'
import { drawInTurn, loadSharp } from '../assets/resizedAsset'
import { assertMediaFile } from './assertMediaFile'
import { type MediaFacts, probeMedia } from './ffprobe'
import { gridMergeLayout, gridShape } from './gridLayout'
import { buildImageGridArgs } from './gridMergeArgs'
import { inGroups } from './inGroups'
import { joinFilmsArgs, secondsOf } from './joinFilms'
import { type MediaResult, makeMedia } from './makeMedia'
import { runFfmpeg } from './runFfmpeg'
import { buildSoundtrackArgs, markSpeech } from './soundtrackArgs'

const count = z.int().positive().optional()
const urls = z.array(z.string().min(1))

export const GridMergeRequest = z.object({
	/** Only stored with the job. `outKind` decides what is made. */
	mode: z.enum(['grid', 'concat']),
	ratio: z.enum(['16:9', '9:16', '1:1']),
	/** Numbers the cells. */
	number: z.boolean().default(false),
	cols: count,
	rows: count,
	assetUrls: urls.min(1),
	/** Played under a film from its beginning, beside the sound of its clips, until it ends. */
	soundUrls: urls.default([]),
	/**
	 * Voices that are played one after another. Each begins with the clip at the same place in `assetUrls`, or when the
	 * voice before it has ended. The sounds of `soundUrls` are quieter then.
	 */
	voiceUrls: urls.default([]),
	/** A picture shows all as a grid; a film plays them one after another. */
	outKind: z.enum(['image', 'video']),
})
export type GridMergeRequest = z.output<typeof GridMergeRequest>

/** An input that is missing in the result. */
export interface SkippedInput {
	/** The input's place in the request, from 0. The clips are counted first, then the sounds, then the voices. */
	index: number
	url: string
	reason: string
}

export interface GridMergeResult extends MediaResult {
	skipped: SkippedInput[]
}

type Role = 'assetUrls' | 'soundUrls' | 'voiceUrls'

interface MergeInput {
	path: string
	facts: MediaFacts
	role: Role
	/** The place in the request's list for this role, from 0. */
	place: number
}

const INPUTS_AT_ONCE = 4
/** Larger pictures are scaled down to this size. The cells of a grid are smaller still. */
const LONGEST_SIDE_PX = 1024

const FONTS = [
	process.env.VELLORA_MERGE_FONT,
	'/usr/share/fonts/truetype/noto/NotoSansCJK-Regular.ttc',
	'/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf',
	'/System/Library/Fonts/Helvetica.ttc',
	'/System/Library/Fonts/Arial.ttf',
	'/Library/Fonts/Arial.ttf',
	'/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc',
	'C:/Windows/Fonts/arial.ttf',
]
const findMergeFont = (): string | undefined => FONTS.find((font) => font && existsSync(font))

/** Makes one picture or film of many. Those that can't be read are left out, and named in the result. */
export async function runGridMerge(
	request: GridMergeRequest,
	signal?: AbortSignal,
	onProgress?: (share: number) => void,
): Promise<GridMergeResult> {
	const { assetUrls, ratio, number, outKind } = request
	const wanted = outKind === 'video' ? request : { outKind, assetUrls, soundUrls: [], voiceUrls: [] }
	let length = 0
	const onSeconds = (seconds: number) => length > 0 && onProgress?.(seconds / length)
	const skipped: SkippedInput[] = []

	async function argsFor(outputPath: string, folder: string): Promise<string[]> {
		const all = await readInputs(wanted, folder, skipped, signal)
		const inputsOf = (asked: Role) => all.filter(({ role }) => role === asked)
		const inputs = inputsOf('assetUrls')
		if (inputs.length === 0) {
			const failure = reason('nothingToMerge', { failed: assetUrls.length, all: assetUrls.length })
			throw new Failure(withDetail(failure, skipped[0]?.reason))
		}
		if (outKind === 'video') {
			const sounds = inputsOf('soundUrls')
			const voices = inputsOf('voiceUrls').map((voice) => ({
				...voice,
				startSec: startOf(voice, inputs, assetUrls.length),
			}))
			const isSpoken = voices.length > 0 || inputs.some(({ facts }) => facts.isSpoken)
			length = secondsOf(inputs)
			const joinInto = (outputPath: string) => joinFilmsArgs(inputs, ratio, { outputPath, folder, signal, onSeconds })
			if (sounds.length + voices.length === 0) return markSpeech(await joinInto(outputPath), isSpoken)
			// The sounds have to end with the picture, whose exact length is known only when the film is made.
			const film = join(folder, 'film.mp4')
			await runFfmpeg(await joinInto(film), signal, onSeconds)
			const facts = await probeMedia(film, signal)
			const args = buildSoundtrackArgs({ path: film, facts }, { sounds, voices, isSpoken }, outputPath)
			return markSpeech(args, isSpoken)
		}
		// The chosen columns and rows are for all inputs, so they are ignored if some were skipped.
		const shape = gridShape(inputs.length, skipped.length === 0 ? request : {})
		return buildImageGridArgs(inputs, gridMergeLayout(shape, ratio), outputPath, { number, fontFile: findMergeFont() })
	}

	const result = await makeMedia({ mediaType: outKind, prefix: 'vellora-merge-', argsFor, onSeconds }, signal)
	return { ...result, skipped }
}

/**
 * When the voice's clip begins, or 0 if there is no such clip. Voices and clips are matched by their place in the
 * request, so that a skipped clip doesn't shift the voices of the others.
 */
const startOf = ({ place }: MergeInput, clips: MergeInput[], clipsAsked: number): number =>
	place < clipsAsked ? secondsOf(clips.filter((clip) => clip.place < place)) : 0

async function readInputs(
	wanted: Pick<GridMergeRequest, Role | 'outKind'>,
	folder: string,
	skipped: SkippedInput[],
	signal?: AbortSignal,
) {
	const roles: Role[] = ['assetUrls', 'soundUrls', 'voiceUrls']
	const all = roles.flatMap((role) => wanted[role].map((url, place) => ({ url, role, place })))
	const inputs = await inGroups(all, INPUTS_AT_ONCE, async ({ url, ...asked }, index) => {
		const isHeard = asked.role !== 'assetUrls'
		try {
			const file = await assertMediaFile(await resolveAssetFile(url, folder))
			const path = wanted.outKind === 'image' ? await copyIfPicture(file, folder) : file
			const facts = await probeMedia(path, signal)
			if (!isHeard && !facts.hasVideo) throw new Failure(reason('nothingToSee'))
			if (isHeard && !facts.hasAudio) throw new Failure(reason('nothingToHear'))
			return { path, facts, ...asked }
		} catch (error) {
			throwIfEnded(signal)
			const why = errorText(error)
			console.warn(`[grid_merge] skipping unresolvable input #${index} (${url.slice(0, 80)}): ${why}`)
			skipped.push({ index, url, reason: why })
			return undefined
		}
	})
	skipped.sort((a, b) => a.index - b.index)
	return inputs.filter((input) => input !== undefined)
}

/**
 * Copies a picture as a PNG that ffmpeg shows like the original, because ffmpeg ignores colour profiles and can't read
 * animated WebP. Returns the path of the copy, or that of the file itself if it is a film.
 */
async function copyIfPicture(file: string, folder: string): Promise<string> {
	const sharp = await loadSharp()
	const copy = join(folder, `${newUuid()}.png`)
	const size = { width: LONGEST_SIDE_PX, height: LONGEST_SIDE_PX, fit: 'inside', withoutEnlargement: true } as const
	const picture = sharp(file, { failOn: 'none' }).autoOrient().resize(size).png()
	return await drawInTurn(() => picture.toFile(copy)).then(
		() => copy,
		() => file,
	)
}
