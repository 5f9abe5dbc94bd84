import { BUILTIN_TYPES, type CanvasNode, type NodeData } from '#shared'
import { translateFor } from '../../core/locale'
import { textOf, withData } from '../nodeFields'

const MODES = ['menu', 'input', 'ai_gen', 'file', 'display'] as const
export type TextNodeMode = (typeof MODES)[number]

/** What nodes are described by before anybody wrote anything. */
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
	// Boards from elsewhere may name one that we don't have.
	return MODES.find((known) => known === mode) ?? (fileId ? 'file' : written)
}

export const DOCUMENT_HEIGHT = 120

/** The uploaded document that a node stands for, until a text is written over it: also where only the menu is shown. */
export function documentOf(node: Pick<CanvasNode, 'data' | 'description'>) {
	const [fileId, assetUrl, fileName] = [node.data?.fileId, node.data?.assetUrl, node.data?.fileName].map(textOf)
	const isCovered = textNodeMode(node) !== 'file' && nodeText(node).trim() !== ''
	return fileId && assetUrl && !isCovered ? { fileId, assetUrl, fileName } : undefined
}

/** The description repeats the text, for whoever shows a node without its body. */
export const withText = (node: CanvasNode, text: string, changes: NodeData = {}): Partial<CanvasNode> => ({
	description: text,
	...withData(node, { ...changes, text }),
})

/** What a node shows once nobody types into it any more. */
export const afterTyping = (node: CanvasNode): Pick<CanvasNode, 'data'> =>
	withData(node, { mode: nodeText(node) ? 'display' : undefined })

const DEFAULT_FONT_SIZE = 12
export const nodeFontSize = ({ data }: Pick<CanvasNode, 'data'>): number => Number(data?.fontSize) || DEFAULT_FONT_SIZE
