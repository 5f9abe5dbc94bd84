import type { NodeData } from '#shared'
import { amendNode } from '../canvas/workspace/steps'
import { withData } from '../nodes/nodeFields'

/** Changes what a script node shows. That is no undo step, so undoing typed text never changes the stage. */
export const changeStoryNode = (nodeId: string, changes: NodeData): void =>
	amendNode(nodeId, (node) => ({ ...node, ...withData(node, changes) }))
