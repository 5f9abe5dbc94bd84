import { existsSync } from 'node:fs'
import { join } from 'node:path'
import * as z from 'zod'
import { errorText, Failure, reason, sentenceOf, withDetail } from '#shared'
import { throwIfEnded } from '../../core/programs'
import { resolveAssetFile } from '../assets/assetBytes'
import { assertMediaFile } from './assertMediaFile'
import { FfprobeError, type MediaFacts, probeMedia } from './ffprobe'
import { gridMergeLayout, gridShape } from './gridLayout'
import { buildImageGridArgs, buildSoundtrackArgs } from './gridMergeArgs'
import { inGroups } from './inGroups'
import { joinFilmsArgs, secondsOf } from './joinFilms'
import { lastWordsOf } from './lastWords'
import { type MediaResult, makeMedia } from './makeMedia'
import { runFfmpeg } from './runFfmpeg'

const count = z.int().positive().optional()

export const GridMergeRequest = z.object({
	/** Only noted with the job: `outKind` decides. */
	mode: z.enum(['grid', 'concat']),
	ratio: z.enum(['16:9', '9:16', '1:1']),
	/** Numbers the cells. */
	number: z.boolean().default(false),
	cols: count,
	rows: count,
	assetUrls: z.array(z.string().min(1)).min(1),
	/** Played under a film from its beginning, beside the sound of its clips, until it ends. */
	soundUrls: z.array(z.string().min(1)).default([]),
	/** A picture shows all as a grid; a film plays them one after another. */
	outKind: z.enum(['image', 'video']),
})
export type GridMergeRequest = z.output<typeof GridMergeRequest>

/** An input that is missing in the result. */
export interface SkippedInput {
	/** Its place in the request, from 0; sounds come last. */
	index: number
	url: string
	reason: string
}

export interface GridMergeResult extends MediaResult {
	skipped: SkippedInput[]
}

interface MergeInput {
	path: string
	facts: MediaFacts
	isSound: boolean
}

const INPUTS_AT_ONCE = 4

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
	let length = 0
	const onSeconds = (seconds: number) => length > 0 && onProgress?.(seconds / length)
	const soundUrls = outKind === 'video' ? request.soundUrls : []
	const skipped: SkippedInput[] = []

	async function argsFor(outputPath: string, folder: string): Promise<string[]> {
		const all = await readInputs({ assetUrls, soundUrls }, folder, skipped, signal)
		const inputs = all.filter(({ isSound }) => !isSound)
		if (inputs.length === 0) {
			const failure = reason('nothingToMerge', { failed: assetUrls.length, all: assetUrls.length })
			throw new Failure(withDetail(failure, skipped[0]?.reason))
		}
		if (outKind === 'video') {
			const sounds = all.filter(({ isSound }) => isSound)
			length = secondsOf(inputs)
			const joinInto = (outputPath: string) => joinFilmsArgs(inputs, ratio, { outputPath, folder, signal, onSeconds })
			if (sounds.length === 0) return await joinInto(outputPath)
			// How long its picture is shows only once it is made, and the sounds have to end with that.
			const film = join(folder, 'film.mp4')
			await runFfmpeg(await joinInto(film), signal, onSeconds)
			return buildSoundtrackArgs({ path: film, facts: await probeMedia(film, signal) }, sounds, outputPath)
		}
		const paths = inputs.map(({ path }) => path)
		// A shape that was chosen for all fits no fewer.
		const shape = gridShape(paths.length, skipped.length === 0 ? request : {})
		return buildImageGridArgs(paths, gridMergeLayout(shape, ratio), outputPath, { number, fontFile: findMergeFont() })
	}

	const result = await makeMedia({ mediaType: outKind, prefix: 'vellora-merge-', argsFor, onSeconds }, signal)
	return { ...result, skipped }
}

async function readInputs(
	{ assetUrls, soundUrls }: Pick<GridMergeRequest, 'assetUrls' | 'soundUrls'>,
	folder: string,
	skipped: SkippedInput[],
	signal?: AbortSignal,
) {
	const urls = [...assetUrls, ...soundUrls]
	const inputs = await inGroups(urls, INPUTS_AT_ONCE, async (url, index): Promise<MergeInput | undefined> => {
		const isSound = index >= assetUrls.length
		try {
			const path = await assertMediaFile(await resolveAssetFile(url, folder))
			const facts = await probeMedia(path, signal)
			if (!isSound && !facts.hasVideo) throw new Failure(reason('nothingToSee'))
			if (isSound && !facts.hasAudio) throw new Failure(reason('nothingToHear'))
			return { path, facts, isSound }
		} catch (error) {
			throwIfEnded(signal)
			const said = error instanceof FfprobeError && lastWordsOf(error.detail)
			const why = said ? sentenceOf(withDetail(reason('mediaDamaged'), said)) : errorText(error)
			console.warn(`[grid_merge] skipping unresolvable input #${index} (${url.slice(0, 80)}): ${why}`)
			skipped.push({ index, url, reason: why })
			return undefined
		}
	})
	skipped.sort((a, b) => a.index - b.index)
	return inputs.filter((input) => input !== undefined)
}
