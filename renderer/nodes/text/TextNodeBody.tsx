import type { ComponentType } from 'react'
import { type CanvasNode, cn, parseCssColor, relativeLuminance } from '#shared'
import { useCanvas } from '../../canvas/store'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { DocumentCard } from './DocumentCard'
import { afterTyping, nodeFontSize, type TextNodeMode, textNodeMode } from './nodeText'
import { TextMenu } from './TextMenu'
import { TypedText } from './TypedText'
import { WrittenText } from './WrittenText'

const VIEWS: Record<TextNodeMode, ComponentType<{ node: CanvasNode }>> = {
	menu: TextMenu,
	input: TypedText,
	ai_gen: TypedText,
	display: WrittenText,
	file: DocumentCard,
}

/** A text, a document, or the ways to get one. */
export function TextNodeBody({ node }: NodeBodyProps) {
	const mode = textNodeMode(node)
	// A board that was saved during typing, or restored by undo, still has the mode "input". A node that isn't selected
	// is therefore shown as after typing.
	const isLeft = useCanvas((canvas) => mode === 'input' && !canvas.selectedNodeIds.includes(node.id))
	const View = VIEWS[isLeft ? textNodeMode({ ...node, ...afterTyping(node) }) : mode]
	return (
		<div
			className={cn('h-full', isDark(node.data?.bgColor) && 'dark text-foreground')}
			style={{ fontSize: nodeFontSize(node), lineHeight: 1.5 }}
		>
			<View node={node} />
		</div>
	)
}

/** Whether a node's own background colour is dark. The text on it is light then, whatever the theme is. */
function isDark(color: unknown): boolean {
	const parsed = typeof color === 'string' ? parseCssColor(color) : null
	return parsed !== null && relativeLuminance(parsed) < 0.18
}
