import type { MediaFacts } from './ffprobe'
import type { GridLayout } from './gridLayout'
import { type ClipFacts, type Frame, inputArgs, joinGraph, playbackFilters } from './joinClips'
import { quoteForFilter } from './quoteForFilter'

export const FILM_SOUND_ARGS = ['-c:a', 'aac', '-b:a', '192k', '-movflags', '+faststart']

interface Numbering {
	/** Shows each cell's number, from 1. */
	number: boolean
	/** Without a font there are no numbers. */
	fontFile?: string
}

/** The arguments for one picture of all inputs. Each input is centred in its cell, and nothing is cut off. */
export function buildImageGridArgs(
	inputs: { path: string; facts: MediaFacts }[],
	layout: GridLayout,
	outputPath: string,
	{ number, fontFile }: Numbering,
): string[] {
	const { width, height, cellWidth, cellHeight } = layout
	const fit = `scale=${cellWidth}:${cellHeight}:force_original_aspect_ratio=decrease`
	const parts: string[] = []
	let previous = '0:v'
	for (const [index, { facts }] of inputs.entries()) {
		const { x, y } = layout.cellOrigin(index)
		const isLast = index === inputs.length - 1
		const isNumbered = number && fontFile !== undefined
		const label = isLast && !isNumbered ? 'outv' : `b${index}`
		// The timestamps are reset, because many films begin with sound alone, which would leave the cell black.
		parts.push(`[${index + 1}:v]setpts=PTS-STARTPTS,${playbackFilters(facts)}${fit}[s${index}]`)
		parts.push(`[${previous}][s${index}]overlay=x=${x}+(${cellWidth}-w)/2:y=${y}+(${cellHeight}-h)/2[${label}]`)
		previous = label
		if (!isNumbered) continue
		const place = `x=${x + 8}:y=${y + 8}:fontsize=56:fontcolor=white:box=1:boxcolor=black@0.5:boxborderw=8`
		parts.push(`[${label}]drawtext=text='${index + 1}':fontfile=${quoteForFilter(fontFile)}:${place}[n${index}]`)
		previous = `n${index}`
	}
	return [
		...['-y', '-f', 'lavfi', '-i', `color=c=black:s=${width}x${height}:r=1`],
		...inputArgs(
			inputs.map(({ path }) => path),
			1,
		),
		...['-filter_complex', parts.join(';'), '-map', `[${previous}]`, '-frames:v', '1', '-q:v', '2', outputPath],
	]
}

interface FilmOptions {
	frame: Frame
	probes: ClipFacts[]
	/**
	 * The film is a part of a longer one. Its sound isn't compressed yet, because that would add silence before the next
	 * part.
	 */
	isPart?: boolean
}

/** The arguments that join all inputs to one film. Each input is fitted into the same `frame`. */
export function buildVideoConcatArgs(
	inputPaths: string[],
	{ frame, probes, isPart = false }: FilmOptions,
	outputPath: string,
): string[] {
	if (probes.length !== inputPaths.length) {
		throw new Error(
			`buildVideoConcatArgs: probes.length (${probes.length}) must match inputPaths.length (${inputPaths.length})`,
		)
	}
	return [
		'-y',
		...inputArgs(inputPaths),
		...['-filter_complex', joinGraph(probes, frame), '-map', '[outv]', '-map', '[outa]'],
		...['-c:v', 'libx264', '-pix_fmt', 'yuv420p', ...(isPart ? ['-c:a', 'pcm_s16le'] : FILM_SOUND_ARGS), outputPath],
	]
}

/** The arguments that join parts to one film. The file at `listPath` names the parts. */
export const buildPartsArgs = (listPath: string, outputPath: string): string[] => [
	...['-y', '-f', 'concat', '-i', listPath, '-c:v', 'copy'],
	// Adds silence where the sound of a part ends before its picture.
	...['-af', 'aresample=async=1:min_hard_comp=0.01:first_pts=0', ...FILM_SOUND_ARGS, outputPath],
]
