import { queryEntry, useAnswer } from '../../core/answers'
import type { UpstreamAsset } from '../references/upstreamAssets'
import { formatPlayTime } from '../sound/playTime'
import { durationsSec } from '../sound/soundFacts'
import { compositeInputs } from './compositeInputs'

/** Nothing where one of them can't tell. */
const secondsOf = queryEntry('composite.seconds', async (urls: readonly string[]) => {
	const seconds = await Promise.all(urls.map((url) => durationsSec.load(url, () => true)))
	return seconds.every((length) => length) ? (seconds as number[]) : null
})

const useSeconds = (urls: readonly string[]) =>
	useAnswer(secondsOf.queryOptions(urls, { enabled: urls.length > 0 })).data

/** How long the film will be, and the sound under it: it is cut off with the film, or ends before. */
export function useLengths(assets: readonly UpstreamAsset[]): { films: string; sounds: string } | undefined {
	const { assetUrls, soundUrls = [] } = compositeInputs(assets, 'concat')
	const films = useSeconds(soundUrls.length > 0 ? assetUrls : [])
	const sounds = useSeconds(assetUrls.length > 0 ? soundUrls : [])
	if (!films || !sounds) return undefined
	const film = films.reduce((sum, length) => sum + length, 0)
	return { films: formatPlayTime(film), sounds: formatPlayTime(Math.max(...sounds)) }
}
