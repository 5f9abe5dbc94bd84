import type { CanvasNode } from '#shared'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { useCallbacks } from '../view/CallbacksContext'
import { ChipFace } from './ChipFace'
import { NodeNameEditor } from './NodeNameEditor'

/**
 * A node with its own element on a board that is zoomed far out, such as the selected one. `ChipRasterLayer` paints
 * nodes without an element.
 */
export function NodeChip({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	return (
		<ChipFace node={node} color={node.color || DEFAULT_NODE_COLOR}>
			<NodeNameEditor node={node} onRename={(id, name) => onUpdateNode(id, { name })} />
		</ChipFace>
	)
}
