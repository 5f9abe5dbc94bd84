import type { CanvasNode } from '../canvas/board'
import { textOf, textsOf, unique } from '../canvas/nodeFields'
import { aspectHeightRatio, oneCell } from '../canvas/resultGrid'
import {
	type Asset,
	type AssetKind,
	lentBy,
	lentTo,
	libraryEntries,
	sourceNodes,
	usesOnlyPictures,
	type WiredNodes,
} from './lends'
import { type Look, lookOf, styleCarrier } from './nodeLook'
import { isPendingAsset } from './pendingAssets'

/** What a node's next generation can be made from. */
export interface Material {
	/** Pictures that the user gave the node itself, without a wire. They come before the others. */
	own: string[]
	/** The pictures wired into the node, in the order of wiring. `videos` and `audios` hold the films and sounds. */
	images: string[]
	videos: string[]
	audios: string[]
	/**
	 * For each wired `asset_library` (a node with many files) that lends a picture, all its pictures. `images` only has
	 * the lent one.
	 */
	libraries: string[][]
	look: Look | undefined
	/**
	 * The aspect ratio that the next result can take from its references, as a width and a height. If `shapedBy` is set,
	 * the ratio of that file counts instead.
	 */
	shape: { width: number; height: number } | undefined
	/**
	 * The picture or film whose aspect ratio the next result takes, if the ratio has to be read from the file. That is so
	 * for a file from a library, or one that the user gave the node without a wire, because no node has its ratio.
	 */
	shapedBy: Asset | undefined
}

/** `lent` finds the file that a node lends. Callers pass their own to cover plugin nodes and files still being made. */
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
	const wired = firstOf('image') ?? (usesOnlyPictures(node) ? undefined : firstOf('video'))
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
 * The aspect ratio of the file that a node is still making: the one that the user chose, else that of the node's own
 * material. If neither is known, this is `undefined`, and the node's present size counts.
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
	// The wires that leave this node are left out, because nodes may be wired in a circle.
	const edges = board.edges.filter(({ sourceId }) => sourceId !== source.id)
	const { shape, shapedBy } = collectMaterial(source, { ...board, edges }, lent)
	return shape || shapedBy ? { shape, shapedBy } : undefined
}

function picturesOf({ data }: CanvasNode, lent: Asset): string[] {
	const pictures = libraryEntries(data).filter(({ kind }) => kind === 'image')
	return unique([lent.assetUrl, ...pictures.map(({ url }) => url)])
}
