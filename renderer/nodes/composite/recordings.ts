import { keepPreviousData } from '@tanstack/react-query'
import { mainQueryClient, queryEntry, useAnswer } from '../../core/answers'
import type { UpstreamAsset } from '../references/upstreamAssets'
import { durationsSec } from '../sound/soundFacts'

const LONGEST_SENTENCE_SEC = 120
/** A sound that lasts for at least this share of the film may be its background music. */
const MUSIC_SHARE = 0.75
/** How long the film waits for the length of each file. A bucket that doesn't answer must not hold it up for good. */
const PATIENCE_MS = 10_000

/**
 * Finds the user's own sounds that are probably spoken sentences, judging by their length, and returns their ids.
 * Sentences are spread over the clips, but music starts with the film. `secondsOf` returns 0 or `undefined` if a length
 * is unknown. A sound that has replaced generated speech is a sentence then.
 */
export function findRecordings(
	assets: readonly UpstreamAsset[],
	secondsOf: (assetUrl: string) => number | undefined,
): string[] {
	const lengthOf = ({ assetUrl }: UpstreamAsset) => secondsOf(assetUrl) || 0
	const lengthOfAll = (some: readonly UpstreamAsset[]) => some.reduce((sum, asset) => sum + lengthOf(asset), 0)
	const clips = assets.filter(({ kind }) => kind === 'video')
	const film = clips.every(lengthOf) ? lengthOfAll(clips) : Number.POSITIVE_INFINITY
	const recordings = assets.filter((asset) => {
		const seconds = lengthOf(asset)
		if (seconds === 0) return asset.ownSound === 'sentence'
		const isShort = seconds < LONGEST_SENTENCE_SEC || (asset.ownSound === 'sentence' && film < Number.POSITIVE_INFINITY)
		return asset.ownSound && seconds < film && isShort
	})
	const spoken = assets.filter(({ isSpoken }) => isSpoken)
	const [longest] = recordings
		.filter(({ ownSound }) => ownSound === 'sound')
		.sort((one, other) => lengthOf(other) - lengthOf(one))
	const isMusic = longest && lengthOf(longest) >= film * MUSIC_SHARE && lengthOfAll([...spoken, ...recordings]) > film
	return recordings.filter((asset) => !isMusic || asset !== longest).map(({ id }) => id)
}

const recordingsIn = queryEntry('composite.recordings', async (assets: readonly UpstreamAsset[]) => {
	const heard = assets.filter(({ kind }) => kind !== 'image')
	await Promise.all(heard.map(({ assetUrl }) => durationsSec.load(assetUrl, () => true, PATIENCE_MS)))
	return findRecordings(heard, durationsSec.known)
})

const hasOwnSounds = (assets: readonly UpstreamAsset[]): boolean => assets.some(({ ownSound }) => ownSound)

const withRecordings = (assets: readonly UpstreamAsset[], ids: readonly string[] = []): readonly UpstreamAsset[] =>
	ids.length > 0
		? assets.map((asset) => (asset.ownSound && ids.includes(asset.id) ? { ...asset, isSpoken: true } : asset))
		: assets

/**
 * Sets `isSpoken` for the sounds that `findRecordings` picks. It judges by lengths, so all films and sounds have to be
 * read first. After a change, the earlier answer is used until then, because the entries would otherwise move in the
 * list and lose the focus.
 */
export function useRecordings(assets: readonly UpstreamAsset[]): readonly UpstreamAsset[] {
	const query = recordingsIn.queryOptions(assets, { enabled: hasOwnSounds(assets) })
	const { data } = useAnswer({ ...query, placeholderData: keepPreviousData })
	return withRecordings(assets, data)
}

/**
 * Like `useRecordings`, for a film that is joined now. Waits for the lengths of the films and sounds, but no longer
 * than `PATIENCE_MS` for each.
 */
export const loadRecordings = async (assets: readonly UpstreamAsset[]): Promise<readonly UpstreamAsset[]> =>
	hasOwnSounds(assets)
		? withRecordings(assets, await mainQueryClient.fetchQuery({ ...recordingsIn.queryOptions(assets), staleTime: 0 }))
		: assets
