import type { CanvasNode } from '#shared'
import { useView } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { InlineEditor } from './InlineEditor'

/** The name of a group or frame, or the field in which the user is renaming it. */
export function ContainerName({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	const isRenaming = useView((view) => view.renamedContainerId === node.id)
	if (!isRenaming) return <span className="truncate">{node.label}</span>
	return (
		<InlineEditor
			value={node.label}
			onCommit={(text) => onUpdateNode(node.id, { label: text.trim() || node.label })}
			onClose={() => useView.setState({ renamedContainerId: undefined })}
		/>
	)
}
