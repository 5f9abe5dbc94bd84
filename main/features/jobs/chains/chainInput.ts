import { type ChainSlot, findReason, type JobRecord } from '#shared'
import { filledText, type JobInput, textsOf } from '../jobInput'

/** A `ChainSlot` with the URL of the file that goes there, instead of the id of the job that makes the file. */
export type FilledSlot = Omit<ChainSlot, 'waitJobId'> & { url: string }

/** The URL of the first file that a finished job has made. */
export const jobAssetUrl = ({ result }: JobRecord): string | undefined =>
	textsOf(result?.assetUrls)[0] ?? filledText(result?.assetUrl)

/** The list that each kind of reference goes into. */
const LISTS = {
	refAssetUrl: 'refAssetUrls',
	refVideoAssetUrl: 'refVideoAssetUrls',
	refAudioAssetUrl: 'refAudioAssetUrls',
} as const

/** Puts the files that other jobs have made into the input, in the order of the slots. */
export function fillSlots(jobType: string, input: JobInput, slots: FilledSlot[]): JobInput {
	const { wordsAlone: _, ...filled } = input
	for (const { fill, url, at = Number.POSITIVE_INFINITY } of slots) {
		const isOne = fill === 'imageAssetUrl' || fill === 'lastImageAssetUrl' || fill === 'refImageUrl'
		if (isOne && !filledText(filled[fill])) {
			filled[fill] = url
			continue
		}
		// If the input has such a frame already, the picture becomes a reference instead.
		const list = LISTS[isOne ? 'refAssetUrl' : fill]
		filled[list] = textsOf(filled[list]).toSpliced(at, 0, url)
	}
	return jobType === 'video_gen' && slots.length > 0 ? { ...filled, mode: modeOf(filled) } : filled
}

/**
 * The input for a film from `wordsAlone`, without a first frame. `undefined` unless the vendor has refused to draw that
 * frame because of its content. Also `undefined` if the frame had reference pictures, because a film from text alone
 * would show other characters or another style.
 */
export function wordsInstead({ wordsAlone, ...input }: JobInput, frame: JobRecord): JobInput | undefined {
	const isRefused = findReason(frame.error ?? '')?.name === 'contentRefused'
	if (!filledText(wordsAlone) || !isRefused || textsOf(frame.input.refAssetUrls).length > 0) return undefined
	return { ...input, prompt: wordsAlone, mode: 't2v' }
}

function modeOf(input: JobInput): unknown {
	if (textsOf(input.refVideoAssetUrls).length + textsOf(input.refAudioAssetUrls).length > 0) return 'mref'
	const hasFirstFrame = filledText(input.imageAssetUrl) !== undefined
	if ((input.flf === true || input.mode === 'flf') && hasFirstFrame && filledText(input.lastImageAssetUrl)) return 'flf'
	return hasFirstFrame ? 'i2v' : input.mode
}
