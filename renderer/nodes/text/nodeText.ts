import { BUILTIN_TYPES, type CanvasNode, type NodeData } from '#shared'
import { translateFor } from '../../core/locale'
import { textOf, withData } from '../nodeFields'

const MODES = ['menu', 'input', 'ai_gen', 'file', 'display'] as const
export type TextNodeMode = (typeof MODES)[number]

/** The descriptions that new nodes have in each language. They don't count as a text of the user. */
const DEFAULT_DESCRIPTIONS = new Set(
	BUILTIN_TYPES.flatMap((type) =>
		(['zh-CN', 'en-US'] as const).map((locale) => translateFor(locale, `node.type.desc.${type}`)),
	),
)

export function nodeText({ data, description = '' }: Pick<CanvasNode, 'data' | 'description'>): string {
	return textOf(data?.text) ?? (DEFAULT_DESCRIPTIONS.has(description) ? '' : description)
}

export function textNodeMode(node: Pick<CanvasNode, 'data' | 'description'>): TextNodeMode {
	const { mode, fileId } = node.data ?? {}
	const written = nodeText(node) ? 'display' : 'menu'
	if (mode === 'display') return written
	// Boards from elsewhere may have an unknown mode.
	return MODES.find((known) => known === mode) ?? (fileId ? 'file' : written)
}

export const DOCUMENT_HEIGHT = 120

/** The uploaded document of a node, even while the menu is shown. `undefined` once a text was written over it. */
export function documentOf(node: Pick<CanvasNode, 'data' | 'description'>) {
	const [fileId, assetUrl, fileName] = [node.data?.fileId, node.data?.assetUrl, node.data?.fileName].map(textOf)
	const isCovered = textNodeMode(node) !== 'file' && nodeText(node).trim() !== ''
	return fileId && assetUrl && !isCovered ? { fileId, assetUrl, fileName } : undefined
}

/** Sets a node's text. The description gets the same text, for places that show a node without its body. */
export const withText = (node: CanvasNode, text: string, changes: NodeData = {}): Partial<CanvasNode> => ({
	description: text,
	...withData(node, { ...changes, text }),
})

/** The node's data after the user has stopped typing. The node then shows its text, else its document or the menu. */
export const afterTyping = (node: CanvasNode): Pick<CanvasNode, 'data'> =>
	withData(node, { mode: nodeText(node) ? 'display' : undefined })

const DEFAULT_FONT_SIZE = 12
export const nodeFontSize = ({ data }: Pick<CanvasNode, 'data'>): number => Number(data?.fontSize) || DEFAULT_FONT_SIZE
