/*
 * Draws the toolbar for editing a node's text as Markdown, with copying, a fullscreen editor and
 * the way back to the text menu. The text isn't part of the drawing, so the functions here fetch
 * it from the store at the moment they are called.
 */
import { ArrowLeft, Copy, Maximize2 } from 'lucide-react'
import { memo, useState } from 'react'
import type { CanvasNode } from '#shared'
import { nodeById, updateNode } from '../../../canvas/store'
import { changeNode } from '../../../canvas/workspace/actions/changeBoard'
import { useLocale } from '../../../core/locale'
import { IconButton, ToolbarDivider } from '../../../ui'
import { FullscreenMarkdownEditor } from '../../text/FullscreenMarkdownEditor'
import { MarkdownToolbar } from '../../text/MarkdownToolbar'
import { nodeText, withText } from '../../text/nodeText'
import { textLook } from '../../text/textLook'
import { openTextMenu, textAreaOf } from '../../text/textModes'

/** These tools don't show the text, so they aren't drawn again while the user types. */
export const TextTools = memo(function TextTools({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const [isFullscreen, setFullscreen] = useState(false)
	const getTextArea = () => textAreaOf(node.id)
	// The `node` prop may hold older text, because typing doesn't redraw these tools. It only
	// serves when the store no longer has the node.
	const getText = () => nodeText(nodeById(node.id) ?? node)

	const change = (text: string) => {
		// The change is built on the stored node, so it doesn't overwrite data that is newer than
		// the prop.
		const latest = nodeById(node.id)
		if (!latest) return
		// If a field shows the text, the undo step is added when that field loses the focus.
		const write = getTextArea() ? updateNode : changeNode
		write(node.id, withText(latest, text, { mode: 'input' }))
	}

	return (
		<>
			<MarkdownToolbar getTextArea={getTextArea} getText={getText} onChange={change} {...textLook(node)} />
			<ToolbarDivider />
			<IconButton
				label={t('node.overlay.copy.title')}
				onClick={() => void navigator.clipboard.writeText(getText()).catch(() => {})}
			>
				<Copy />
			</IconButton>
			<IconButton label={t('node.overlay.fullscreen.title')} onClick={() => setFullscreen(true)}>
				<Maximize2 />
			</IconButton>
			<IconButton label={t('node.overlay.back.title')} onClick={() => openTextMenu(node.id)}>
				<ArrowLeft />
			</IconButton>
			{isFullscreen && <FullscreenMarkdownEditor nodeId={node.id} onClose={() => setFullscreen(false)} />}
		</>
	)
}, looksTheSame)

/**
 * Returning `true` skips the drawing. Any other node data that the drawing comes to depend on must
 * be compared here too, or the toolbar keeps its old look.
 */
function looksTheSame({ node: before }: { node: CanvasNode }, { node: now }: { node: CanvasNode }): boolean {
	return before.data?.fontSize === now.data?.fontSize && before.data?.bgColor === now.data?.bgColor
}
