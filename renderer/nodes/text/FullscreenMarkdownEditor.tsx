/*
 * Opens a node's text in a large dialog, with the field on the left and the formatted text on the
 * right. Typing goes through `NodeTextArea` into the node in the store; `useNode` then renders the
 * dialog again, and the preview and toolbar get the new text. One ref to the field is shared by
 * the toolbar, which edits its selection, and by the code that places the caret on opening.
 */
import { X } from 'lucide-react'
import { useRef } from 'react'
import { nodeDisplayName } from '#shared'
import { useNode } from '../../canvas/store'
import { useLocale } from '../../core/locale'
import { Dialog, DialogClose, DialogContent, DialogTitle, IconButton, LazyMarkdown } from '../../ui'
import { MarkdownToolbar } from './MarkdownToolbar'
import { NodeTextArea } from './NodeTextArea'
import { nodeFontSize, nodeText } from './nodeText'
import { textLook } from './textLook'

interface FullscreenMarkdownEditorProps {
	nodeId: string
	/**
	 * The dialog's `open` is fixed, so the caller has to stop rendering the editor here; otherwise
	 * it stays on screen.
	 */
	onClose(): void
}

/** A large editor for a node's text, with a preview of the formatted text beside it. */
export function FullscreenMarkdownEditor({ nodeId, onClose }: FullscreenMarkdownEditorProps) {
	const { t } = useLocale()
	const area = useRef<HTMLTextAreaElement>(null)
	const node = useNode(nodeId)
	// The node can be deleted while the editor is open. This return has to stay below the hooks,
	// since React needs them called in the same order on each render.
	if (!node) return null
	const text = nodeText(node)
	const fontSize = nodeFontSize(node)
	return (
		<Dialog open onOpenChange={onClose}>
			<DialogContent
				showCloseButton={false}
				aria-describedby={undefined}
				className="h-[82vh] w-[min(1120px,94vw)] max-w-none gap-0 overflow-hidden p-0 sm:max-w-none"
				onOpenAutoFocus={(event) => {
					// Keeps the dialog from choosing the focused element itself, so that the user
					// can type at once.
					event.preventDefault()
					area.current?.focus({ preventScroll: true })
					// Puts the caret behind the last letter: a text of 12 characters gives the
					// selection 12 to 12.
					area.current?.setSelectionRange(text.length, text.length)
				}}
			>
				<header className="flex items-center gap-3 border-b p-2">
					<MarkdownToolbar getTextArea={() => area.current} getText={() => text} {...textLook(node)} />
					<DialogTitle className="min-w-0 flex-1 truncate pr-0 text-right text-sm">{nodeDisplayName(node)}</DialogTitle>
					<DialogClose>
						<IconButton label={t('textBody.fullscreen.exit')} shortcut="Esc">
							<X />
						</IconButton>
					</DialogClose>
				</header>
				<div className="grid min-h-0 flex-1 grid-cols-2 divide-x" style={{ fontSize, lineHeight: 1.55 }}>
					<NodeTextArea
						ref={area}
						node={node}
						aria-label={nodeDisplayName(node)}
						placeholder={t('textBody.markdownHint')}
						className="resize-none bg-transparent p-5 outline-none"
					/>
					<div className="overflow-y-auto p-5">
						{text ? (
							<LazyMarkdown text={text} className="text-[length:inherit]" />
						) : (
							<p className="text-muted-foreground">{t('textBody.fullscreen.preview')}</p>
						)}
					</div>
				</div>
			</DialogContent>
		</Dialog>
	)
}
