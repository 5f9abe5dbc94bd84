import type { NodeData } from '#shared'
import { amendNode } from '../canvas/workspace/steps'
import { withData } from '../nodes/nodeFields'

/** What a script node shows is no undo step: undoing what was typed never changes the stage. */
export const changeStoryNode = (nodeId: string, changes: NodeData): void =>
	amendNode(nodeId, (node) => ({ ...node, ...withData(node, changes) }))
