import type { CanvasNode } from '../canvas/board'
import { textsOf } from '../canvas/nodeFields'
import { sourceNodes, type WiredNodes } from './lends'

/** What a style adds to a generation. */
export interface Look {
	/** Words to add and to avoid, which follow the prompt. */
	line: string | undefined
	/** To go by. */
	pictures: string[]
}

export const isLocalAssetUrl = (url: string): boolean =>
	url.startsWith('vellora-asset:') || url.startsWith('data:') || url.startsWith('/')

/** Whose style counts: the node itself, where it carries one, else the first style node wired into it. */
export const styleCarrier = <Node extends Pick<CanvasNode, 'id' | 'type' | 'data'>>(
	node: Node,
	board: WiredNodes,
): Node | CanvasNode | undefined =>
	node.type !== 'style' && (node.data?.presetId || node.data?.positivePrompt)
		? node
		: sourceNodes(node.id, board).find(({ type }) => type === 'style')

const trimmed = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

export function lookOf({ data = {} }: Pick<CanvasNode, 'data'>): Look {
	const [wanted, unwanted] = [trimmed(data.positivePrompt ?? data.stylePrompt), trimmed(data.negativePrompt)]
	const words = [wanted && `Style: ${wanted}`, unwanted && `Avoid: ${unwanted}`].filter(Boolean)
	const ownPictures = textsOf(data.refAssetUrls)
	const pictures = ownPictures.length > 0 ? ownPictures : textsOf([data.coverAssetUrl])
	return {
		line: words.length > 0 ? `${words.join('. ')}.` : undefined,
		pictures: data.useCoverAsRef === true ? pictures.filter(isLocalAssetUrl) : [],
	}
}
