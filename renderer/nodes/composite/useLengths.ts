import { queryEntry, useAnswer } from '../../core/answers'
import type { UpstreamAsset } from '../references/upstreamAssets'
import { formatPlayTime, formatTenths } from '../sound/playTime'
import { durationsSec } from '../sound/soundFacts'
import { compositeInputs } from './compositeInputs'

/** `null` if one of the lengths is unknown. */
const secondsOf = queryEntry('composite.seconds', async (urls: readonly string[]) => {
	const seconds = await Promise.all(urls.map((url) => durationsSec.load(url, () => true)))
	return seconds.every((length) => length) ? (seconds as number[]) : null
})

const useSeconds = (urls: readonly string[]) =>
	useAnswer({
		...secondsOf.queryOptions(urls, { enabled: urls.length > 0 }),
		// The former lengths stay while two clips change places, because the rows below would jump otherwise.
		placeholderData: (before) => (before?.length === urls.length ? before : undefined),
	}).data

/** When the last sentence ends, in seconds. Each one starts with its clip, or once the previous one has ended. */
function endOfSpeech(clips: readonly number[], sentences: readonly number[]): number {
	let [clipStart, end] = [0, 0]
	for (const [index, length] of sentences.entries()) {
		const clip = clips[index]
		end = (clip === undefined ? end : Math.max(end, clipStart)) + length
		clipStart += clip ?? 0
	}
	return end
}

/**
 * The lengths of the film and of the speech or sounds in it. They show the user whether the film cuts something off.
 */
export function useLengths(assets: readonly UpstreamAsset[]) {
	const { assetUrls, soundUrls = [], voiceUrls = [] } = compositeInputs(assets, 'concat')
	const isSpoken = voiceUrls.length > 0
	const heardUrls = isSpoken ? voiceUrls : soundUrls
	const clips = useSeconds(heardUrls.length > 0 ? assetUrls : [])
	const heard = useSeconds(assetUrls.length > 0 ? heardUrls : [])
	if (!clips || !heard) return undefined
	const film = clips.reduce((sum, length) => sum + length, 0)
	const end = isSpoken ? endOfSpeech(clips, heard) : Math.max(...heard)
	// Speech that ends less than a second from the film's end is shown in tenths, because its last word may be cut off.
	const format = isSpoken && Math.abs(film - end) < 1 ? formatTenths : formatPlayTime
	return { isSpoken, films: format(film), sounds: format(end) }
}
