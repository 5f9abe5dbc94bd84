import { errorText, Failure, reason, withDetail } from '#shared'
import { runProgram, throwIfEnded } from '../../core/programs'
import { userEnv } from '../../core/userPath'
import { findMediaProgram } from './ffmpegAvailability'
import { lastWordsOf } from './lastWords'
import { runFfmpeg } from './runFfmpeg'

const FFPROBE_TIMEOUT_MS = 30_000

/** What a clip is like. */
export interface ProbeResult {
	/** To the millisecond. */
	durationSec: number
	/**
	 * The width after the film was turned upright, because phones store upright films rotated. 0 if unknown, as are
	 * `height` and `fps`.
	 */
	width: number
	height: number
	fps: number
	vcodec: string | null
	acodec: string | null
	hasAudio: boolean
}

/** What any media file holds. For a still picture, `durationSec` is 0 or the length of a single frame. */
export interface MediaFacts extends ProbeResult {
	/** `true` for films, pictures, and songs with a cover. */
	hasVideo: boolean
	isMono: boolean
	/** How long the file plays, until both its picture and its sound have ended. 0 if unknown. */
	lengthSec: number
	/** The aspect ratio of a pixel, such as "1:1". `undefined` if it is unknown. */
	pixelShape?: string
	/** The film is HDR, and this ffmpeg can give it the colours of ordinary films. */
	isHdr: boolean
	/** The app has added voices to this film. */
	isSpoken: boolean
}

/** The keyword that is stored in films with voices. `isSpoken` is read from it. */
export const SPEECH_MARK = 'speech'

export class FfprobeError extends Failure {
	override readonly name = 'FfprobeError'
}

const HDR_TRANSFERS: unknown[] = ['arib-std-b67', 'smpte2084']

interface Stream {
	codec_type?: string
	codec_name?: unknown
	width?: unknown
	height?: unknown
	r_frame_rate?: unknown
	duration?: unknown
	start_time?: unknown
	channels?: unknown
	sample_aspect_ratio?: string
	color_transfer?: string
	side_data_list?: { rotation?: number }[]
}

/** Reads the facts of a film. Throws if the file has no picture or no known duration. */
export const probeFile = async (path: string, signal?: AbortSignal): Promise<ProbeResult> =>
	parseProbeOutput(await runFfprobe(path, signal))

export async function probeMedia(path: string, signal?: AbortSignal): Promise<MediaFacts> {
	const facts = parseFacts(await runFfprobe(path, signal))
	return { ...facts, isHdr: facts.isHdr && (await convertsHdr(signal)) }
}

/** Some builds of ffmpeg lack the filter that converts HDR. */
const convertsHdr = async (signal?: AbortSignal): Promise<boolean> =>
	/ zscale /.test((await runFfmpeg(['-filters'], signal)).stdout)

async function runFfprobe(path: string, signal?: AbortSignal): Promise<string> {
	const program = await findMediaProgram('ffprobe')
	if (!program) throw new FfprobeError(reason('noFfprobe'))
	const args = ['-v', 'error', '-print_format', 'json', '-show_streams', '-show_format', path]
	const timeout = AbortSignal.timeout(FFPROBE_TIMEOUT_MS)
	const options = { env: await userEnv(), signal: signal ? AbortSignal.any([signal, timeout]) : timeout }
	const { code, output, errorOutput } = await runProgram(program, args, options).catch((error) => {
		throwIfEnded(signal)
		throw new FfprobeError(withDetail('ffprobe failed', errorText(error)))
	})
	if (code === 0) return output
	const said = lastWordsOf(errorOutput)
	throw new FfprobeError(said ? withDetail(reason('mediaDamaged'), said) : 'ffprobe failed')
}

export const parseProbeOutput = (text: string): ProbeResult => clipOf(parseFacts(text))

/** Throws if the file has no picture or no known duration. */
export function clipOf(facts: MediaFacts): ProbeResult {
	const { hasVideo, durationSec, width, height, fps, vcodec, acodec, hasAudio } = facts
	if (!hasVideo) throw new FfprobeError('asset has no video stream')
	if (durationSec === 0) throw new FfprobeError('ffprobe reported no usable duration')
	return { durationSec, width, height, fps, vcodec, acodec, hasAudio }
}

function parseFacts(text: string): MediaFacts {
	const { streams, format } = parseJson(text)
	const all: Stream[] = Array.isArray(streams) ? streams : []
	const [video, audio] = ['video', 'audio'].map((type) => all.find(({ codec_type }) => codec_type === type))
	const size = [Number(video?.width) || 0, Number(video?.height) || 0] as const
	const isTurned = video?.side_data_list?.some(({ rotation = 0 }) => Math.abs(rotation) % 180 === 90)
	const [width, height] = isTurned ? [size[1], size[0]] : size
	const whole = positive(format?.duration)
	const endOf = (stream?: Stream) => {
		const seconds = positive(stream?.duration)
		return seconds && positive(seconds + positive(Number(stream?.start_time) - (Number(format?.start_time) || 0)))
	}
	return {
		durationSec: positive(video?.duration) || whole,
		width,
		height,
		fps: parseFrameRate(video?.r_frame_rate),
		vcodec: textOrNull(video?.codec_name),
		acodec: textOrNull(audio?.codec_name),
		hasAudio: audio !== undefined,
		hasVideo: video !== undefined,
		isMono: audio?.channels === 1,
		lengthSec: Math.max(endOf(video), endOf(audio)) || whole,
		pixelShape: video?.sample_aspect_ratio,
		isHdr: HDR_TRANSFERS.includes(video?.color_transfer),
		isSpoken: format?.tags?.keywords === SPEECH_MARK,
	}
}

function parseJson(text: string): {
	streams?: unknown
	format?: { duration?: unknown; start_time?: unknown; tags?: { keywords?: unknown } }
} {
	try {
		return Object(JSON.parse(text))
	} catch {
		throw new FfprobeError('ffprobe returned malformed JSON')
	}
}

/** Frames a second from a text such as "30000/1001"; 0 when it tells none. */
export function parseFrameRate(text: unknown): number {
	if (typeof text !== 'string' || !text.trim()) return 0
	const [frames, seconds = 1] = text.split('/').map(Number)
	return positive(Number(frames) / seconds)
}

/** To three decimals; 0 for all that isn't a positive number. */
function positive(value: unknown): number {
	const number = Number(value)
	return Number.isFinite(number) && number > 0 ? Math.round(number * 1000) / 1000 : 0
}

const textOrNull = (value: unknown): string | null => (typeof value === 'string' ? value : null)
