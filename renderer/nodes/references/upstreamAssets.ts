import type { CanvasEdge, CanvasNode } from '#shared'
import { kindOfType } from '../kinds/nodeKinds'
import { textsOf, unique } from '../nodeFields'

export type AssetKind = 'image' | 'video' | 'audio'

/** Media that a node's next generation can refer to, and its name in the prompt ("Image1"). */
export interface NamedReference {
	assetUrl: string
	kind: AssetKind
	name: string
}

/** Media of a node that is wired into this one. */
export interface UpstreamAsset extends NamedReference {
	id: string
}

type Asset = Pick<NamedReference, 'assetUrl' | 'kind'>
export interface Board {
	nodes: readonly CanvasNode[]
	edges: readonly CanvasEdge[]
}

const KIND_NAMES: Record<AssetKind, string> = { image: 'Image', video: 'Video', audio: 'Audio' }

/** What a node lends to those that it is wired into; nothing while it has no result, nor where the key holds no text. */
export function upstreamAssetOf({ type, data = {} }: Pick<CanvasNode, 'type' | 'data'>): Asset | undefined {
	const [key, kind] = kindOfType(type).lends.find(([key]) => data[key] !== undefined && data[key] !== null) ?? []
	const assetUrl = key && data[key]
	return kind && assetUrl && typeof assetUrl === 'string' ? { assetUrl, kind } : undefined
}

/** The nodes wired into this one, each once, in the order of wiring. */
export function sourceNodes(nodeId: string, { nodes, edges }: Board): CanvasNode[] {
	const ids = new Set(edges.filter((edge) => edge.targetId === nodeId).map((edge) => edge.sourceId))
	if (ids.size === 0) return []
	const sources = new Map(nodes.filter((node) => ids.has(node.id)).map((node) => [node.id, node]))
	return [...ids].flatMap((id) => sources.get(id) ?? [])
}

export const collectUpstreamAssets = (nodeId: string, board: Board): UpstreamAsset[] =>
	assetsOf(sourceNodes(nodeId, board))

/** What these nodes lend, each named by its place among those of its kind. */
export function assetsOf(sources: readonly CanvasNode[]): UpstreamAsset[] {
	const assets = sources.flatMap((source) => {
		const asset = upstreamAssetOf(source)
		return asset ? [{ ...asset, id: `up:${source.id}` }] : []
	})
	return withNames(assets)
}

export function collectUpstreamUrls(nodeId: string, board: Board) {
	const assets = collectUpstreamAssets(nodeId, board)
	const urlsOf = (kind: AssetKind) => assets.filter((asset) => asset.kind === kind).map((asset) => asset.assetUrl)
	const imageUrls = urlsOf('image')
	return { imageUrls, videoUrls: urlsOf('video'), audioUrls: urlsOf('audio'), upstreamImageUrl: imageUrls[0] }
}

/** References that the user gave the node itself, without a wire. */
export const manualRefs = ({ data }: Pick<CanvasNode, 'data'>): string[] => textsOf(data?.refFileIds)

export interface NamedRefs {
	images: NamedReference[]
	videos: NamedReference[]
	audios: NamedReference[]
}

/** All that the next generation can refer to: the node's own references first, each address once. */
export function namedRefs(nodeId: string, board: Board, manual: readonly string[]): NamedRefs {
	const { imageUrls, videoUrls, audioUrls } = collectUpstreamUrls(nodeId, board)
	const named = (urls: string[], kind: AssetKind) => withNames(unique(urls).map((assetUrl) => ({ assetUrl, kind })))
	return {
		images: named([...manual, ...imageUrls], 'image'),
		videos: named(videoUrls, 'video'),
		audios: named(audioUrls, 'audio'),
	}
}

/** Numbers each kind from 1, in the order given. */
function withNames<Item extends Asset>(assets: Item[]): (Item & { name: string })[] {
	const counts: Record<AssetKind, number> = { image: 0, video: 0, audio: 0 }
	return assets.map((asset) => {
		counts[asset.kind] += 1
		return { ...asset, name: `${KIND_NAMES[asset.kind]}${counts[asset.kind]}` }
	})
}
