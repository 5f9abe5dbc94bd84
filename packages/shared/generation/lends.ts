import type { CanvasEdge, CanvasNode } from '../canvas/board'
import type { NodeData } from '../canvas/nodeData'
import { textsOf } from '../canvas/nodeFields'

export type AssetKind = 'image' | 'video' | 'audio'

export interface Asset {
	assetUrl: string
	kind: AssetKind
}

export interface WiredNodes {
	nodes: readonly CanvasNode[]
	edges: readonly Pick<CanvasEdge, 'sourceId' | 'targetId'>[]
}

/** The keys of `data` that may hold the file that a node lends to others. The first key with a value counts. */
type Lends = readonly (readonly [key: keyof NodeData, kind: AssetKind])[]

const PICTURE: Lends = [
	['imageUrl', 'image'],
	['imagePath', 'image'],
]
const FILM: Lends = [['videoUrl', 'video']]
const SOUND: Lends = [['audioUrl', 'audio']]
const LENDS = new Map<string, Lends>([
	// Some agents and plugins fill only `imageAssetUrl` or `assetUrls`.
	['image', [...PICTURE, ['imageAssetUrl', 'image'], ['assetUrls', 'image']]],
	['video', FILM],
	['audio', SOUND],
	['asset_library', [...PICTURE, ...FILM, ...SOUND]],
])

export const lendsOf = (type: string): Lends => LENDS.get(type) ?? []

/** The file that a node lends. `undefined` if the node has no result yet, or holds an invalid one. */
export function lentBy({ type, data = {} }: Pick<CanvasNode, 'type' | 'data'>): Asset | undefined {
	const [key, kind] = lendsOf(type).find(([key]) => data[key] !== undefined && data[key] !== null) ?? []
	const [assetUrl] = textsOf([key && data[key]].flat())
	return kind && assetUrl ? { assetUrl, kind } : undefined
}

export interface LibraryEntry {
	url: string
	kind: string
}

export function libraryEntries({ fileIds, kinds }: NodeData = {}): LibraryEntry[] {
	if (!Array.isArray(fileIds)) return []
	const kindAt = (index: number) => (Array.isArray(kinds) ? kinds[index] : undefined)
	return fileIds.flatMap((url, index) =>
		typeof url === 'string' && url ? [{ url, kind: String(kindAt(index) ?? 'image') }] : [],
	)
}

const USE_ONLY_PICTURES = new Set(['image', 'ngrid_image', 'model3d', 'style'])
export const usesOnlyPictures = ({ type }: Pick<CanvasNode, 'type'>): boolean => USE_ONLY_PICTURES.has(type)

/**
 * The file that `source` lends to `target`. If `target` can use only pictures, a library lends a picture, provided that
 * it has one.
 */
export function lentTo(
	target: Pick<CanvasNode, 'type'>,
	source: Pick<CanvasNode, 'type' | 'data'>,
	lent = lentBy(source),
): Asset | undefined {
	if (source.type !== 'asset_library' || lent?.kind === 'image' || !usesOnlyPictures(target)) return lent
	const picture = libraryEntries(source.data).find(({ kind }) => kind === 'image')
	return picture ? { assetUrl: picture.url, kind: 'image' } : lent
}

/** The nodes wired into this one, each once, in the order of wiring. */
export function sourceNodes(nodeId: string, { nodes, edges }: WiredNodes): CanvasNode[] {
	const ids = new Set(edges.filter((edge) => edge.targetId === nodeId).map((edge) => edge.sourceId))
	if (ids.size === 0) return []
	const sources = new Map(nodes.filter((node) => ids.has(node.id)).map((node) => [node.id, node]))
	return [...ids].flatMap((id) => sources.get(id) ?? [])
}
