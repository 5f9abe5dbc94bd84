/*
 * Shows a node's name as a button and swaps it for a text field when clicked; closing the field
 * brings the button back. The field starts with the stored name, not the display name, so a node
 * without one starts empty. A blank entry reaches `onRename` as `undefined`.
 */
import { Pencil } from 'lucide-react'
import { useState } from 'react'
import { type CanvasNode, nodeDisplayName } from '#shared'
import { useLocale } from '../../core/locale'
import { InlineEditor } from './InlineEditor'

interface NodeNameEditorProps {
	node: CanvasNode
	onRename(id: string, name: string | undefined): void
}

export function NodeNameEditor({ node, onRename }: NodeNameEditorProps) {
	const { t } = useLocale()
	const [isEditing, setEditing] = useState(false)
	if (isEditing) {
		return (
			<InlineEditor
				value={node.name ?? ''}
				placeholder={t('node.name.placeholder')}
				onCommit={(name) => onRename(node.id, name.trim() || undefined)}
				onClose={() => setEditing(false)}
			/>
		)
	}
	return (
		<button
			type="button"
			className="node-name"
			onClick={(event) => {
				// Keeps the click that starts editing from React handlers on the elements around
				// the name.
				event.stopPropagation()
				setEditing(true)
			}}
		>
			<span className="truncate">{nodeDisplayName(node)}</span>
			<Pencil aria-hidden className="node-name-pencil" />
		</button>
	)
}
