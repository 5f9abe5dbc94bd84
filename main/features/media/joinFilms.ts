import { writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { MediaFacts } from './ffprobe'
import { parseRatio } from './gridLayout'
import { buildPartsArgs, buildVideoConcatArgs } from './gridMergeArgs'
import { evenSize, type Frame, secondsIn } from './joinClips'
import { type OnSeconds, runFfmpeg } from './runFfmpeg'

/** ffmpeg opens all clips of a run at once: each takes 6 MB of memory, and some systems allow 256 open files. */
const CLIPS_AT_ONCE = 50

const FILM_FPS = 30
const LEAST_SHORT_SIDE = 720

interface Clip {
	path: string
	facts: MediaFacts
}

/** How many seconds the clips play in the joined film. */
export const secondsOf = (clips: readonly Pick<Clip, 'facts'>[]): number =>
	clips.reduce((sum, { facts }) => sum + secondsIn(FILM_FPS, facts), 0)

/** The size of the joined film, which is as sharp as the sharpest clip. Its shorter side has at least 720 pixels. */
function filmFrame(clips: readonly Clip[], ratio: string): Frame {
	const sides = parseRatio(ratio)
	const shortSide = Math.max(LEAST_SHORT_SIDE, ...clips.map(({ facts }) => Math.min(facts.width, facts.height)))
	const [width, height] = sides.map((side) => evenSize(Math.round((shortSide * side) / Math.min(...sides))))
	return { width: width!, height: height!, fps: FILM_FPS }
}

interface JoinPlace {
	outputPath: string
	/** The folder for temporary files, which are needed if there are many clips. */
	folder: string
	signal?: AbortSignal
	onSeconds?: OnSeconds
}

/** Returns the arguments that join all clips to one film. If there are many clips, they are first joined to parts. */
export async function joinFilmsArgs(
	clips: Clip[],
	ratio: string,
	{ outputPath, folder, signal, onSeconds }: JoinPlace,
): Promise<string[]> {
	const frame = filmFrame(clips, ratio)
	const argsFor = (clips: Clip[], path: string, isPart = false) => {
		const probes = clips.map(({ facts }) => facts)
		return buildVideoConcatArgs(
			clips.map(({ path }) => path),
			{ frame, probes, isPart },
			path,
		)
	}
	if (clips.length <= CLIPS_AT_ONCE) return argsFor(clips, outputPath)
	const parts: string[] = []
	for (let first = 0; first < clips.length; first += CLIPS_AT_ONCE) {
		const part = join(folder, `part-${first}.mov`)
		const before = secondsOf(clips.slice(0, first))
		await runFfmpeg(argsFor(clips.slice(first, first + CLIPS_AT_ONCE), part, true), signal, (seconds) =>
			onSeconds?.(before + seconds),
		)
		parts.push(part)
	}
	const list = join(folder, 'parts.txt')
	await writeFile(list, parts.map((part) => `file ${basename(part)}\n`).join(''))
	return buildPartsArgs(list, outputPath)
}
