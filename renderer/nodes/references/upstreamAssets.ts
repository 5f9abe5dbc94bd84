import {
	type Asset,
	type AssetKind,
	type CanvasNode,
	collectMaterial,
	lendsOf,
	lentBy,
	lentSoon,
	type WiredNodes,
} from '#shared'
import { kindOfType } from '../kinds/nodeKinds'
import { unique } from '../nodeFields'

export type { AssetKind, WiredNodes } from '#shared'
export { sourceNodes } from '#shared'

/** Media that a node's next generation can refer to, and its name in the prompt ("Image1"). */
export interface NamedReference extends Asset {
	name: string
	/** All pictures of the library that the reference stands for, if there are several. */
	library?: string[]
}

/** Media of a node that is wired into this one. */
export interface UpstreamAsset extends NamedReference {
	id: string
	/** The sound is speech, either generated or recorded by the user. */
	isSpoken?: boolean
	/**
	 * Only set for the user's own sounds, such as uploads. `sentence` means that the sound has replaced generated speech,
	 * so it may count as speech even if it is long.
	 */
	ownSound?: 'sound' | 'sentence'
}

export type Lent = Asset & Partial<Pick<UpstreamAsset, 'name' | 'isSpoken' | 'ownSound'>>

const KIND_NAMES: Record<AssetKind, string> = { image: 'Image', video: 'Video', audio: 'Audio' }

/**
 * The file that a node gives to the nodes that its wires lead to. Nodes of a plugin's type give the same as the
 * built-in type that they are drawn as.
 */
export const upstreamAssetOf = ({ type, data }: CanvasNode): Asset | undefined =>
	lentBy({ type: kindOfType(type).types[0]!, data })

/**
 * The file that a node is still making, else the one that `upstreamAssetOf` returns. An order can wait for a file that
 * is still being made.
 */
export const assetSoonOf = ({ type, data }: CanvasNode): Asset | undefined =>
	lentSoon({ type: kindOfType(type).types[0]!, data })

/** The kinds of files that a node of this type can give to others, whether it has any or not. */
export const lentKinds = ({ type }: Pick<CanvasNode, 'type'>): AssetKind[] =>
	lendsOf(kindOfType(type).types[0]!).map(([, kind]) => kind)

export const materialOf = (node: CanvasNode, board: WiredNodes, lentOf = assetSoonOf) =>
	collectMaterial(node, board, lentOf)

/** The files that these nodes give to others. Files without a name are numbered within their kind, such as "Image1". */
export function assetsOf(
	sources: readonly CanvasNode[],
	lentOf: (source: CanvasNode) => Lent | Lent[] | undefined = upstreamAssetOf,
): UpstreamAsset[] {
	const assets = sources.flatMap((source) =>
		[lentOf(source) ?? []].flat().map((asset, index) => ({ ...asset, id: `up:${source.id}:${index}` })),
	)
	return withNames(assets)
}

export interface NamedRefs {
	images: NamedReference[]
	videos: NamedReference[]
	audios: NamedReference[]
}

/** All that the next generation can refer to: the node's own references first, each address once. */
export function namedRefs(node: CanvasNode, board: WiredNodes, lentOf?: typeof assetSoonOf): NamedRefs {
	const { own, images, videos, audios, libraries } = materialOf(node, board, lentOf)
	const libraryOf = (url: string) => libraries.find(([first, ...more]) => first === url && more.length > 0)
	const named = (urls: string[], kind: AssetKind) =>
		withNames(unique(urls).map((assetUrl) => ({ assetUrl, kind, library: libraryOf(assetUrl) })))
	return { images: named([...own, ...images], 'image'), videos: named(videos, 'video'), audios: named(audios, 'audio') }
}

/** Names the files of each kind by numbers from 1, in the given order. Files that have a name keep it. */
function withNames<Item extends Asset & { name?: string }>(assets: Item[]): (Item & { name: string })[] {
	const counts: Record<AssetKind, number> = { image: 0, video: 0, audio: 0 }
	return assets.map((asset) => ({
		...asset,
		name: asset.name ?? `${KIND_NAMES[asset.kind]}${++counts[asset.kind]}`,
	}))
}
