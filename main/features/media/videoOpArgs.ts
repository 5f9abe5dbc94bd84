import type { MediaFacts } from './ffprobe'
import { evenSize, inputArgs, joinGraph, mixOf, silence } from './joinClips'
import { quoteForFilter } from './quoteForFilter'

export type VideoOp =
	| { op: 'trim'; assetUrl: string; startSec: number; durationSec: number }
	/** In pixels. */
	| { op: 'crop'; assetUrl: string; x: number; y: number; w: number; h: number }
	| { op: 'audio_split'; assetUrl: string }
	/** In the order of play. */
	| { op: 'concat'; assetUrls: string[] }
	/** `subtitleText` in the SubRip format. */
	| { op: 'overlay_subtitle'; assetUrl: string; subtitleText: string }
	/** `volume` of the added sound, 0 to 4. */
	| { op: 'mix_audio'; assetUrl: string; audioUrl: string; volume: number }

type OpOf<Name extends VideoOp['op']> = Omit<Extract<VideoOp, { op: Name }>, 'op' | 'assetUrl'>

/**
 * The first track of each kind. Left to itself, ffmpeg takes the sound with the most channels, which on new phones is a
 * spatial one that it can't read.
 */
const FIRST_TRACKS = ['-map', '0:v:0', '-map', '0:a:0?']
const AAC_OUTPUT_ARGS = ['-c:a', 'aac', '-movflags', '+faststart']
export const H264_AAC_OUTPUT_ARGS = [
	...['-c:v', 'libx264', '-preset', 'veryfast', '-pix_fmt', 'yuv420p'],
	...AAC_OUTPUT_ARGS,
]

/** Cuts off a row or column of pixels if their number is odd, because the encoder takes even numbers only. */
const EVEN_SIDES = 'crop=floor(iw/2)*2:floor(ih/2)*2'

/**
 * Gives the arguments that open a clip at `startSec`, and the filter that its picture then needs. Screen recordings store
 * a picture only when something changes. So ffmpeg also reads the pictures before `startSec`, and the filter repeats the
 * one that is still shown then.
 */
export function openAt(input: string, startSec: number, clip: Pick<MediaFacts, 'fps' | 'durationSec' | 'lengthSec'>) {
	// The last picture stays while the sound goes on.
	const heldSec = Math.max(0, clip.lengthSec - clip.durationSec).toFixed(3)
	return {
		args: ['-noaccurate_seek', '-ss', Math.max(0, startSec).toFixed(3), '-i', input],
		filter: `fps=${usableRate(clip.fps)},tpad=stop_mode=clone:stop_duration=${heldSec},trim=start=0`,
	}
}

export function buildTrimArgs(
	input: string,
	output: string,
	{ startSec, durationSec }: OpOf<'trim'>,
	clip: MediaFacts,
): string[] {
	if (!(durationSec > 0)) throw new Error(`trim: duration must be positive, got ${durationSec}`)
	const { args, filter } = openAt(input, startSec, clip)
	return [
		...['-y', ...args, '-t', durationSec.toFixed(3), ...FIRST_TRACKS, '-vf', `${filter},${EVEN_SIDES}`],
		...(clip.hasAudio ? ['-af', 'atrim=start=0'] : []),
		...[...H264_AAC_OUTPUT_ARGS, output],
	]
}

export function buildCropArgs(input: string, output: string, { x, y, w, h }: OpOf<'crop'>): string[] {
	if (!(w >= 2 && h >= 2)) throw new Error(`crop: window must be at least 2x2, got ${w}x${h}`)
	const corner = [x, y].map((pixels) => Math.max(0, Math.floor(pixels)))
	const window = [evenSize(w), evenSize(h), ...corner].join(':')
	return ['-y', '-i', input, ...FIRST_TRACKS, '-vf', `crop=${window}`, ...H264_AAC_OUTPUT_ARGS, output]
}

export const buildAudioSplitArgs = (input: string, output: string): string[] => [
	...['-y', '-i', input, '-map', '0:a:0', '-acodec', 'libmp3lame', '-b:a', '192k', output],
]

/** The arguments that join clips to one film. Its size and frame rate follow the first clip. */
export function buildConcatArgs(inputs: string[], output: string, clips: MediaFacts[]): string[] {
	const [first] = clips
	if (!first || inputs.length < 2) throw new Error('concat: needs at least two inputs')
	const [across = 1, down = 1] = first.pixelShape?.split(':').map(Number) ?? []
	const width = evenSize(first.width * (across / down || 1))
	const frame = { width, height: evenSize(first.height), fps: usableRate(first.fps) }
	return [
		...['-y', ...inputArgs(inputs), '-filter_complex', joinGraph(clips, frame)],
		...['-map', '[outv]', '-map', '[outa]', ...H264_AAC_OUTPUT_ARGS, output],
	]
}

/**
 * Returns 30 for very low and very high rates. Films with a variable frame rate may state such a rate, for example that
 * of their clock, which may tick 90,000 times a second. The 240 pictures a second of slow motion still count.
 */
const usableRate = (fps: number): number => (fps >= 10 && fps <= 240 ? fps : 30)

export const buildSubtitleOverlayArgs = (input: string, output: string, subtitles: string): string[] => {
	const words = `subtitles=${quoteForFilter(subtitles)}:force_style='FontSize=20,Outline=1,Shadow=0'`
	return ['-y', '-i', input, ...FIRST_TRACKS, '-vf', `${EVEN_SIDES},${words}`, ...H264_AAC_OUTPUT_ARGS, output]
}

/** Pictures in these codecs are copied into the new file without encoding them again. */
const COPIED_CODECS = new Set<string | null>(['h264', 'hevc', 'av1', 'vp9'])

/**
 * Adds a sound to that of the film. The film's own sound is filled up with silence, so that the added one isn't cut off
 * before the end of the film.
 */
export function buildMixAudioArgs(
	[input, audio]: [string, string],
	output: string,
	{ volume, clip }: { volume: number; clip: MediaFacts },
): string[] {
	if (!(volume >= 0 && volume <= 4)) throw new Error(`mix_audio: volume must be between 0 and 4, got ${volume}`)
	const own = clip.hasAudio
		? `[0:a]aresample=first_pts=0,apad=whole_dur=${clip.durationSec.toFixed(3)}`
		: silence(clip.durationSec)
	const bed = `[1:a]volume=${volume.toFixed(2)}[bed]`
	const mix = `[own][bed]${mixOf(2, 'first')}[a]`
	const isCopied = COPIED_CODECS.has(clip.vcodec)
	return [
		...['-y', '-i', input, '-i', audio, '-filter_complex', `${own}[own];${bed};${mix}`, '-map', '0:v', '-map', '[a]'],
		...(isCopied ? ['-c:v', 'copy', ...AAC_OUTPUT_ARGS] : ['-vf', EVEN_SIDES, ...H264_AAC_OUTPUT_ARGS]),
		output,
	]
}
