import type { CanvasNode } from '../canvas/board'
import { textsOf } from '../canvas/nodeFields'
import { sourceNodes, type WiredNodes } from './lends'

/** What a style adds to a generation. */
export interface Look {
	/** The text that follows the prompt. It says what the result should look like and what to avoid. */
	line: string | undefined
	/** Reference pictures. */
	pictures: string[]
}

export const isLocalAssetUrl = (url: string): boolean =>
	url.startsWith('vellora-asset:') || url.startsWith('data:') || url.startsWith('/')

/** The node whose style counts: `node` itself if it has a style, else the first style node that is wired into it. */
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
