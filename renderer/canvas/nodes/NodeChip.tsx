import type { CanvasNode } from '#shared'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { useCallbacks } from '../view/CallbacksContext'
import { ChipFace } from './ChipFace'
import { NodeNameEditor } from './NodeNameEditor'

/** A node that is worth an element while the others are painted as one picture. */
export function NodeChip({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	return (
		<ChipFace node={node} color={node.color || DEFAULT_NODE_COLOR}>
			<NodeNameEditor node={node} onRename={(id, name) => onUpdateNode(id, { name })} />
		</ChipFace>
	)
}
