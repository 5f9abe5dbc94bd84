import type { CanvasNode } from '#shared'
import { textsOf, unique } from '../nodeFields'
import { type Board, sourceNodes } from './upstreamAssets'

/** The look that a node lends to a generation: words to add and to avoid, and pictures to go by. */
export interface StyleRef {
	nodeId: string
	presetId?: string
	name?: string
	positivePrompt?: string
	negativePrompt?: string
	refAssetUrls: string[]
}

export const isLocalAssetUrl = (url: string): boolean =>
	url.startsWith('vellora-asset:') || url.startsWith('data:') || url.startsWith('/')

const trimmed = (value: unknown): string | undefined => (typeof value === 'string' && value.trim()) || undefined

export function styleRefOf({ id, data = {} }: Pick<CanvasNode, 'id' | 'data'>): StyleRef {
	const ownRefs = textsOf(data.refAssetUrls)
	const pictures = ownRefs.length > 0 ? ownRefs : textsOf([data.coverAssetUrl])
	return {
		nodeId: id,
		presetId: trimmed(data.presetId),
		name: trimmed(data.styleName),
		positivePrompt: trimmed(data.positivePrompt ?? data.stylePrompt),
		negativePrompt: trimmed(data.negativePrompt),
		refAssetUrls: data.useCoverAsRef === true ? pictures.filter(isLocalAssetUrl) : [],
	}
}

/** At most one: the style that the node carries itself, else that of the first style node wired into it. */
export function collectStyleRefs(nodeId: string, board: Board): StyleRef[] {
	const node = board.nodes.find((candidate) => candidate.id === nodeId)
	const carriesPreset = node && node.type !== 'style' && (node.data?.presetId || node.data?.positivePrompt)
	const carrier = carriesPreset ? node : sourceNodes(nodeId, board).find((source) => source.type === 'style')
	return carrier ? [styleRefOf(carrier)] : []
}

/** The words of the styles, which follow a prompt. */
export function styleLineOf(styles: readonly StyleRef[]): string | undefined {
	const positives = unique(styles.map((style) => style.positivePrompt)).join(', ')
	const negatives = unique(styles.map((style) => style.negativePrompt)).join(', ')
	const parts = [positives && `Style: ${positives}`, negatives && `Avoid: ${negatives}`].filter(Boolean)
	return parts.length > 0 ? `${parts.join('. ')}.` : undefined
}

export const styleRefUrls = (styles: readonly StyleRef[]): string[] => unique(styles.flatMap((s) => s.refAssetUrls))
