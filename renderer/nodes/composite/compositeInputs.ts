import {
	type Asset,
	type AssetKind,
	beginningOf,
	type CanvasNode,
	type LibraryEntry,
	libraryEntries,
	nearestShape,
	nodeDisplayName,
} from '#shared'
import type { ipcClient } from '../../core/ipcClient'
import { isRunning } from '../generation/runs'
import { refuseFor } from '../generation/sources'
import { generationOf, kindOfType } from '../kinds/nodeKinds'
import { textOf, unique } from '../nodeFields'
import { assetsOf, type Lent, lentKinds, type UpstreamAsset, upstreamAssetOf } from '../references/upstreamAssets'
import { hasSpoken, showsSpeech, spokenOf } from '../sound/speech'
import type { StoryboardFilms } from './storyboardFilms'

type GridMergeRequest = Parameters<typeof ipcClient.merge.gridMerge.invoke>[0]
export type CompositeMode = GridMergeRequest['mode']

/**
 * The files that these nodes give to a composite: pictures first, then films and sounds. A film of the storyboard that
 * is also wired in by itself counts once, in the place of its shot.
 */
export function compositeAssets(sources: readonly CanvasNode[], films: StoryboardFilms['films']): UpstreamAsset[] {
	const ofShots = [...films.values()].flat()
	const assets = assetsOf(sources, (source) => {
		const own = films.get(source.id)
		if (own) return own.map((assetUrl) => ({ assetUrl, kind: 'video' }))
		return broughtBy(source).filter(({ assetUrl }) => !ofShots.includes(assetUrl))
	})
	return (['image', 'video', 'audio'] as const).flatMap((kind) => assets.filter((asset) => asset.kind === kind))
}

/**
 * The files that a node gives to a composite. A library gives all of its files, so that a whole mood board can become
 * one picture.
 */
function broughtBy(source: CanvasNode): Lent[] {
	const files = source.type === 'asset_library' ? libraryEntries(source.data) : []
	if (files.length > 0) return files.map((file) => fromLibrary(file, source))
	const asset = upstreamAssetOf(source) ?? newestSong(source)
	if (asset?.kind !== 'audio') return asset ? [asset] : []
	if (showsSpeech(source)) return [{ ...asset, isSpoken: true, name: beginningOf(spokenOf(source).text, LONGEST_NAME) }]
	const fileName = textOf(source.data?.audioName)
	return [fileName ? { ...asset, name: fileName, ownSound: hasSpoken(source) ? 'sentence' : 'sound' } : asset]
}

function fromLibrary({ url, kind }: LibraryEntry, library: CanvasNode): Lent {
	const asset = { assetUrl: url, kind: kind as AssetKind }
	return kind === 'audio' ? { ...asset, name: nodeDisplayName(library), ownSound: 'sound' } : asset
}

const LONGEST_NAME = 160

/**
 * The newest song of a music node. Each song is in a node of its own, but the music node keeps the URL of the newest.
 */
function newestSong({ type, data }: CanvasNode): Asset | undefined {
	const assetUrl = textOf(data?.assetUrl)
	return assetUrl && makesSongs(type) ? { assetUrl, kind: 'audio' } : undefined
}

const makesSongs = (type: string): boolean => generationOf(kindOfType(type))?.beside?.kind === 'audio'

/**
 * Picks the nodes that don't give their latest file yet. Those `atWork` are making one, those that are `empty` have
 * none, and those that are `outdated` only have an earlier one, because their last run failed.
 */
export function sourcesToCome(sources: readonly CanvasNode[]) {
	const bringers = sources.filter((source) => makesSongs(source.type) || lentKinds(source).length > 0)
	const isEmpty = (source: CanvasNode) => broughtBy(source).length === 0
	return {
		atWork: bringers.filter(isRunning),
		empty: bringers.filter((source) => !isRunning(source) && isEmpty(source)),
		outdated: bringers.filter((source) => source.data?.status === 'failed' && !isEmpty(source)),
	}
}

/**
 * The files for a picture (`grid`) or a film (`concat`). A song plays once, even if both its own node and the music
 * node that made it are wired in.
 */
export function compositeInputs(assets: readonly UpstreamAsset[], mode: CompositeMode) {
	const urlsOf = (kind: UpstreamAsset['kind'], spoken = false) =>
		assets.filter((asset) => asset.kind === kind && !!asset.isSpoken === spoken).map(({ assetUrl }) => assetUrl)
	if (mode === 'grid') return { assetUrls: [...urlsOf('image'), ...urlsOf('video')], outKind: 'image' as const }
	return {
		assetUrls: urlsOf('video'),
		soundUrls: unique(urlsOf('audio')),
		voiceUrls: urlsOf('audio', true),
		outKind: 'video' as const,
	}
}

const TAKEN: Record<CompositeMode, readonly string[]> = { grid: ['image', 'video'], concat: ['video', 'audio'] }

/** Throws if a file that the picture or film needs is still being made. */
export function refuseIncomplete(sources: readonly CanvasNode[], mode: CompositeMode): void {
	const makes = ({ type }: CanvasNode) => generationOf(kindOfType(type))?.beside?.kind ?? kindOfType(type).id
	const source = sourcesToCome(sources).atWork.find((source) => TAKEN[mode].includes(makes(source)))
	refuseFor(source, 'source.atWork')
}

export const COMPOSITE_RATIOS = ['16:9', '9:16', '1:1'] as const
const USUAL_RATIO = '9:16'

/** The aspect ratios of what is wired into a composite. */
export interface FilmRatios {
	storyboard?: string
	firstClip?: string
}

/**
 * The aspect ratio that the user has chosen, else the one nearest to the storyboard's or the first clip's. The choice
 * doesn't count if the storyboard has another ratio than the films had when the user chose (`ratioBeside`).
 */
export function compositeRatio({ data }: CanvasNode, { storyboard, firstClip }: FilmRatios): GridMergeRequest['ratio'] {
	const chosen = COMPOSITE_RATIOS.find((ratio) => ratio === textOf(data?.ratio)) ?? USUAL_RATIO
	const chosenBeside = textOf(data?.ratioBeside)
	// Without `ratioBeside`, `USUAL_RATIO` doesn't count as chosen, because every new node has it.
	const isChosen = chosenBeside ? !storyboard || chosenBeside === storyboard : chosen !== USUAL_RATIO
	const [width = 0, height = 0] = (storyboard ?? firstClip ?? '').split(':').map(Number)
	if (isChosen || !(width > 0 && height > 0)) return chosen
	return COMPOSITE_RATIOS.find((ratio) => ratio === nearestShape({ width, height }, COMPOSITE_RATIOS)) ?? chosen
}

export interface SkippedInput {
	name: string
	url: string
	reason: string
}

/** The files that couldn't be read for the last result and that are still wired into the node. */
export function skippedInputs({ data }: CanvasNode, assets: readonly UpstreamAsset[]): SkippedInput[] {
	const skipped: unknown[] = Array.isArray(data?.skipped) ? data.skipped : []
	return skipped.flatMap((input) => {
		const { url, reason } = Object(input)
		const asset = assets.find(({ assetUrl }) => assetUrl === url)
		return asset ? [{ name: asset.name, url: asset.assetUrl, reason: String(reason) }] : []
	})
}
