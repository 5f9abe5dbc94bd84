import { type ChainSlot, findReason, type JobRecord } from '#shared'
import { filledText, type JobInput, textsOf } from '../jobInput'

/** A slot whose job is done. */
export type FilledSlot = Omit<ChainSlot, 'waitJobId'> & { url: string }

/** The list that each kind of reference goes into. */
const LISTS = {
	refAssetUrl: 'refAssetUrls',
	refVideoAssetUrl: 'refVideoAssetUrls',
	refAudioAssetUrl: 'refAudioAssetUrls',
} as const

/** The request with what the other jobs have made, in the order of the slots. */
export function fillSlots(jobType: string, input: JobInput, slots: FilledSlot[]): JobInput {
	const { wordsAlone: _, ...filled } = input
	for (const { fill, url, at = Number.POSITIVE_INFINITY } of slots) {
		const isOne = fill === 'imageAssetUrl' || fill === 'lastImageAssetUrl' || fill === 'refImageUrl'
		if (isOne && !filledText(filled[fill])) {
			filled[fill] = url
			continue
		}
		// A frame that is there already stays; the picture still counts.
		const list = LISTS[isOne ? 'refAssetUrl' : fill]
		filled[list] = textsOf(filled[list]).toSpliced(at, 0, url)
	}
	return jobType === 'video_gen' && slots.length > 0 ? { ...filled, mode: modeOf(filled) } : filled
}

/**
 * What a shot's film is asked for with where its first frame was refused. Where that was to show its cast or keep to a
 * style, a film from words would show strangers: there is none then, nor where nobody has objected to the contents.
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
