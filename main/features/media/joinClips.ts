import type { MediaFacts } from './ffprobe'

export interface Frame {
	width: number
	height: number
	fps: number
}

/**
 * The threads that the clips share. Each clip gets at least one. ffmpeg keeps several frames of a clip in memory for
 * each of its threads, so a hundred clips with many threads would fill the memory.
 */
const THREADS_FOR_ALL = 12

export function inputArgs(
	paths: string[],
	threads = Math.max(1, Math.floor(THREADS_FOR_ALL / paths.length)),
): string[] {
	return paths.flatMap((path) => ['-threads', String(threads), '-i', path])
}

/** What has to be known of a clip to join it to others. */
export type ClipFacts = Pick<MediaFacts, 'hasAudio' | 'isMono' | 'durationSec' | 'lengthSec' | 'isHdr'>

/**
 * Gives an HDR film the colours of ordinary ones. Its white is the brightness that HDR films use for white paper (203
 * cd/m²), and brighter parts are shown no brighter than that.
 */
const FROM_HDR =
	'setparams=color_primaries=bt2020:colorspace=bt2020nc,zscale=t=bt709:p=bt709:m=bt709:r=tv:npl=203,format=yuv420p,'

/**
 * The filters that make a clip look as it does in a player. HDR colours are converted, and pixels that aren't square,
 * as in films of some camcorders, become square. A clip without a duration is usually a picture. Its pixels stay as
 * they are, because browsers show them as squares.
 */
export const playbackFilters = ({ isHdr, durationSec }: Pick<MediaFacts, 'isHdr' | 'durationSec'>): string =>
	`${isHdr ? FROM_HDR : ''}${durationSec > 0 ? 'scale=iw*sar:ih,' : ''}`

/**
 * How long a clip plays in a film, rounded to whole frames. Otherwise the sound and the picture of a clip could differ
 * a little in length, and after a hundred clips the calculated start of the next one would be wrong.
 */
export const secondsIn = (fps: number, { lengthSec }: Pick<MediaFacts, 'lengthSec'>): number =>
	Math.round(lengthSec * fps) / fps

/**
 * The filter graph that plays all inputs one after another at the same size. Inputs with another aspect ratio get black
 * bars, and silent ones a silent track. The graph's outputs are [outv] and [outa].
 */
export function joinGraph(clips: ClipFacts[], { width, height, fps }: Frame): string {
	const fit =
		`scale=${width}:${height}:force_original_aspect_ratio=decrease,` +
		`pad=${width}:${height}:(ow-iw)/2:(oh-ih)/2,setsar=1,fps=${fps}`
	const soundOf = (clip: ClipFacts, index: number) => {
		const seconds = secondsIn(fps, clip)
		if (!clip.hasAudio) return silence(seconds)
		// Sound that begins later than its picture gets silence before it.
		const sound = `[${index}:a]aresample=44100:first_pts=0,${toStereo(clip)}`
		return sound + (seconds > 0 ? `,atrim=0:${seconds.toFixed(6)}` : '')
	}
	const parts = clips.flatMap((clip, index) => [
		`[${index}:v]${playbackFilters(clip)}${fit}[v${index}]`,
		`${soundOf(clip, index)}[a${index}]`,
	])
	const tracks = clips.map((_, index) => `[v${index}][a${index}]`).join('')
	return [...parts, `${tracks}concat=n=${clips.length}:v=1:a=1[outv][outa]`].join(';')
}

export const stereoOf = (input: number, facts: Pick<MediaFacts, 'isMono'>): string =>
	`[${input}:a]aresample=44100,asetpts=PTS-STARTPTS,${toStereo(facts)}`

/** Plays mono sound on both channels at full volume. By default, ffmpeg would play it at 70 %. */
const toStereo = ({ isMono }: Pick<MediaFacts, 'isMono'>): string =>
	isMono ? 'pan=stereo|c0=c0|c1=c0' : 'aformat=channel_layouts=stereo'

/**
 * Mixes sounds at their own volume, whereas ffmpeg's default divides it by their number. The limit is below 1, because
 * the encoder may exceed the loudest value a little.
 */
export const mixOf = (sounds: number, length = 'longest'): string =>
	`amix=inputs=${sounds}:duration=${length}:dropout_transition=0:normalize=0,alimiter=level=0:limit=0.95`

export const silence = (durationSec: number): string => `anullsrc=cl=stereo:r=44100,atrim=0:${durationSec.toFixed(6)}`

/** The encoder takes even numbers only. */
export const evenSize = (pixels: number): number => Math.max(2, 2 * Math.floor(pixels / 2))
