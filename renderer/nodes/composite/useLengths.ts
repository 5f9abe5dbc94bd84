import { queryEntry, useAnswer } from '../../core/answers'
import type { UpstreamAsset } from '../references/upstreamAssets'
import { formatPlayTime, formatTenths } from '../sound/playTime'
import { durationsSec } from '../sound/soundFacts'
import { compositeInputs } from './compositeInputs'

/** Nothing where one of them can't tell. */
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

/** Each sentence begins with its clip, or once the one before has ended. */
function endOfSpeech(clips: readonly number[], sentences: readonly number[]): number {
	let [clipStart, end] = [0, 0]
	for (const [index, length] of sentences.entries()) {
		const clip = clips[index]
		end = (clip === undefined ? end : Math.max(end, clipStart)) + length
		clipStart += clip ?? 0
	}
	return end
}

/** How long the film will be, and what is heard over it: that is cut off with the film, or ends before. */
export function useLengths(assets: readonly UpstreamAsset[]) {
	const { assetUrls, soundUrls = [], voiceUrls = [] } = compositeInputs(assets, 'concat')
	const isSpoken = voiceUrls.length > 0
	const heardUrls = isSpoken ? voiceUrls : soundUrls
	const clips = useSeconds(heardUrls.length > 0 ? assetUrls : [])
	const heard = useSeconds(assetUrls.length > 0 ? heardUrls : [])
	if (!clips || !heard) return undefined
	const film = clips.reduce((sum, length) => sum + length, 0)
	const end = isSpoken ? endOfSpeech(clips, heard) : Math.max(...heard)
	// A last word is soon cut off.
	const format = isSpoken && Math.abs(film - end) < 1 ? formatTenths : formatPlayTime
	return { isSpoken, films: format(film), sounds: format(end) }
}
