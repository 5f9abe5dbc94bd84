import { setTimeout as pause } from 'node:timers/promises'
import {
	type AdapterCallOptions,
	describeNetworkFailure,
	failedAnswer,
	type MediaBytes,
	readBytes,
	TemporaryError,
	watchForSilence,
} from '#ai'
import { Failure, reason, type SiteMedia, whyOf } from '#shared'
import { providerProfile } from '../sessions/profiles'
import { pastSignIn } from '../sessions/signIns'

type SiteName = 'Doubao' | 'Qwen' | 'Yuanbao'

export const startsWith = (bytes: Uint8Array, text: string, at = 0): boolean =>
	Buffer.from(bytes.subarray(at, at + text.length)).toString('latin1') === text

const isMp4 = (bytes: Uint8Array): boolean => bytes.length > 12 && startsWith(bytes, 'ftyp', 4)

/** Do the bytes begin with a frame of an MP3 file? */
const isMpegFrame = ([first, second = 0]: Uint8Array): boolean => first === 0xff && (second & 6) === 2

export function sniffImageType(bytes: Uint8Array): string | undefined {
	if (startsWith(bytes, '\x89PNG')) return 'image/png'
	if (startsWith(bytes, '\xff\xd8\xff')) return 'image/jpeg'
	return startsWith(bytes, 'RIFF') && startsWith(bytes, 'WEBP', 8) ? 'image/webp' : undefined
}

/** The kinds of media that sites make, each with its name for messages and a function that finds the type of a file. */
const KINDS: Record<SiteMedia, { called: string; sniff(bytes: Uint8Array): string | undefined }> = {
	image: { called: 'a PNG/JPEG/WebP', sniff: sniffImageType },
	video: { called: 'a video', sniff: (bytes: Uint8Array) => (isMp4(bytes) ? 'video/mp4' : undefined) },
	music: {
		called: 'audio',
		sniff: (bytes: Uint8Array) => {
			if (startsWith(bytes, 'ID3') || isMpegFrame(bytes)) return 'audio/mpeg'
			return isMp4(bytes) ? 'audio/mp4' : undefined
		},
	},
}

/** A picture, film or song that a site has made, and its address. */
export interface Result {
	accountId: string
	site: SiteName
	kind: SiteMedia
	url: string
	/** An address of the site. The download names its origin as `Referer`. */
	referrer: string
}

const FIRST_DELAY_MS = 2_000
const LONGEST_DELAY_MS = 15_000
/** How long a download is tried again after network errors and outages. Long, because the result has cost quota. */
const PATIENCE_MS = 5 * 60_000
/** How long a download is tried again after other errors, because the file may be there a moment later. */
const REFUSED_PATIENCE_MS = 20_000

const LONGEST_SILENCE_MS = 30_000

/** Downloads a result with the account's cookies. Call it outside `runPageTask`, so that other tasks get the page. */
export async function downloadResult(result: Result, options: AdapterCallOptions = {}): Promise<MediaBytes> {
	const { signal } = options
	let delayMs = FIRST_DELAY_MS
	for (let waitedMs = 0; ; waitedMs += delayMs, delayMs = Math.min(2 * delayMs, LONGEST_DELAY_MS)) {
		try {
			return await tryDownload(result, options)
		} catch (error) {
			signal?.throwIfAborted()
			const patienceMs = error instanceof TemporaryError ? PATIENCE_MS : REFUSED_PATIENCE_MS
			if (waitedMs >= patienceMs) throw new TemporaryError(whyOf(error), { cause: error })
			await pause(delayMs, undefined, { signal })
		}
	}
}

async function tryDownload(result: Result, options: AdapterCallOptions): Promise<MediaBytes> {
	const { site, kind } = result
	const failure = (code: string) => reason('downloadFailed', { api: `${site} ${kind}`, code })
	const { response, bytes } = await load(result, options).catch((error) => {
		throw new TemporaryError(failure(describeNetworkFailure(error)), { cause: error })
	})
	if (!response.ok) throw failedAnswer(response.status, failure(`HTTP ${response.status}`))
	const mimeType = KINDS[kind].sniff(bytes)
	if (mimeType) return { bytes, mimeType }
	const hex = Buffer.from(bytes.subarray(0, 4))
		.toString('hex')
		.replace(/..(?=.)/g, '$& ')
	throw new Failure(reason('notMedia', { site, count: bytes.length, kind: KINDS[kind].called, hex }))
}

async function load({ accountId, url, referrer }: Result, options: AdapterCallOptions) {
	const silence = watchForSilence(LONGEST_SILENCE_MS)
	try {
		const signal = AbortSignal.any([silence.signal, ...(options.signal ? [options.signal] : [])])
		const headers = { referer: `${new URL(referrer).origin}/` }
		const response = await pastSignIn(accountId, providerProfile(accountId).fetch(url, { headers, signal }), options)
		return { response, bytes: await readBytes(response, silence.onNews) }
	} finally {
		silence.end()
	}
}
