import type { CanvasNode } from '#shared'
import { useCamera } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { chipMetrics } from './chipMetrics'
import { DEFAULT_NODE_COLOR } from './colors'
import { NodeNameEditor } from './NodeNameEditor'

/** Stands among nodes that are painted as one picture, and looks like them. */
export function NodeChip({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	const zoom = useCamera((view) => view.zoom)
	const { radius, left, labelLeft, fontSize } = chipMetrics(node, zoom)
	const dot = { width: 2 * radius, height: 2 * radius, backgroundColor: node.color || DEFAULT_NODE_COLOR }
	return (
		<div className="node-box node-chip" style={{ fontSize, paddingLeft: left, gap: labelLeft - left - 2 * radius }}>
			<span className="node-dot" style={dot} />
			<NodeNameEditor node={node} onRename={(id, name) => onUpdateNode(id, { name })} />
		</div>
	)
}
