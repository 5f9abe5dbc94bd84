import type { CanvasNode } from '../canvas/board'
import { textOf, textsOf, unique } from '../canvas/nodeFields'
import { aspectHeightRatio, oneCell } from '../canvas/resultGrid'
import {
	type Asset,
	type AssetKind,
	goesByPicturesAlone,
	lentBy,
	lentTo,
	libraryEntries,
	sourceNodes,
	type WiredNodes,
} from './lends'
import { type Look, lookOf, styleCarrier } from './nodeLook'
import { isPendingAsset } from './pendingAssets'

/** All that a node's next generation can go by. */
export interface Material {
	/** Pictures that the user gave the node itself, without a wire. They come before the others. */
	own: string[]
	/** What is wired into the node, in that order. */
	images: string[]
	videos: string[]
	audios: string[]
	/** All pictures of each library that lends one; that comes first, and is among the `images` too. */
	libraries: string[][]
	look: Look | undefined
	/** The size of the first picture, as the canvas shows it, where a node has it; without pictures, of the first film. */
	shape: { width: number; height: number } | undefined
	/**
	 * The picture or film that gives the next result its shape, where no node has the same one: it lies in a library, or
	 * the user gave it to the node without a wire.
	 */
	shapedBy: Asset | undefined
}

/** `lent` finds what a node lends, where its type alone doesn't tell. */
export function collectMaterial(
	node: Pick<CanvasNode, 'id' | 'type' | 'data'>,
	board: WiredNodes,
	lent: (source: CanvasNode) => Asset | undefined = lentBy,
): Material {
	const sources = sourceNodes(node.id, board).map((source) => ({ source, asset: lentTo(node, source, lent(source)) }))
	const ofKind = (kind: AssetKind) => sources.flatMap(({ asset }) => (asset?.kind === kind ? [asset.assetUrl] : []))
	const firstOf = (kind: AssetKind) => sources.find(({ asset }) => asset?.kind === kind)
	const own = textsOf(node.data?.refFileIds)
	const [first] = own
	const isItsOwn = first !== undefined && textsOf(node.data?.assetUrls).includes(first)
	const wired = firstOf('image') ?? (goesByPicturesAlone(node) ? undefined : firstOf('video'))
	const shown = isItsOwn ? board.nodes.find(({ id }) => id === node.id) : first === undefined && wired?.source
	const given: Asset | undefined = first === undefined ? undefined : { assetUrl: first, kind: 'image' }
	const fromLibrary = wired?.source.type === 'asset_library' ? wired.asset : undefined
	const isToCome = first === undefined && wired?.asset && isPendingAsset(wired.asset.assetUrl)
	const carrier = styleCarrier(node, board)
	return {
		own,
		images: ofKind('image'),
		videos: ofKind('video'),
		audios: ofKind('audio'),
		libraries: sources.flatMap(({ source, asset }) =>
			source.type === 'asset_library' && asset?.kind === 'image' ? [picturesOf(source, asset)] : [],
		),
		look: carrier && lookOf(carrier),
		shape: shown ? oneCell(shown) : undefined,
		shapedBy: isItsOwn ? undefined : (given ?? fromLibrary),
		...(isToCome && shapeToCome(wired.source, board, lent)),
	}
}

/**
 * The shape of what a node is still making, where that may differ from the node's: the chosen ratio, else the shape of the
 * node's own material.
 */
function shapeToCome(
	source: CanvasNode,
	board: WiredNodes,
	lent: (source: CanvasNode) => Asset | undefined,
): Pick<Material, 'shape' | 'shapedBy'> | undefined {
	const { chosenRatio, aspectRatio } = source.data ?? {}
	// A value without a colon, such as "adaptive", leaves the ratio to the model.
	if (textOf(chosenRatio)?.includes(':')) {
		return { shape: { width: 1, height: aspectHeightRatio(aspectRatio) }, shapedBy: undefined }
	}
	// Nodes may be wired in a circle, so nothing may lead back to this one.
	const edges = board.edges.filter(({ sourceId }) => sourceId !== source.id)
	const { shape, shapedBy } = collectMaterial(source, { ...board, edges }, lent)
	return shape || shapedBy ? { shape, shapedBy } : undefined
}

function picturesOf({ data }: CanvasNode, lent: Asset): string[] {
	const pictures = libraryEntries(data).filter(({ kind }) => kind === 'image')
	return unique([lent.assetUrl, ...pictures.map(({ url }) => url)])
}
