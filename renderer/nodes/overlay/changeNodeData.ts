import { nodeById } from '../../canvas/store'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import type { NodeData } from '../jobs/nodeFields'

/** Lays keys over the data that a node has now, as one undo step. */
export function changeNodeData(nodeId: string, changes: NodeData): void {
	const node = nodeById(nodeId)
	if (node) changeNode(nodeId, { data: { ...node.data, ...changes } })
}
