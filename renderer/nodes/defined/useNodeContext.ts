/*
 * Builds the object through which a plugin's interface reads and changes one selected node. Its
 * readable fields are those of the last render, while its actions go by the node's id and so reach
 * the store. The object is made anew when the node or the edges change, and otherwise stays the
 * same between renders.
 */
import { useMemo } from 'react'
import type { CanvasNode, NodeData } from '#shared'
import { nodeById, setSelectedNodeIds, useCanvas } from '../../canvas/store'
import { changeNode, changeNodeData, deleteNode } from '../../canvas/workspace/actions/changeBoard'
import { duplicateNode } from '../../canvas/workspace/actions/duplicateNodes'
import type { NodeUiContext } from '../../contributions/nodeUi'
import { executeNode } from './executeNode'

/** What plugins can read of a selected node, and do with it. Writes go into the node as it is at that moment. */
export function useNodeContext(node: CanvasNode): NodeUiContext {
	const edges = useCanvas((canvas) => canvas.edges)
	return useMemo(() => {
		const { id, type, data: state = {} } = node
		const updateState = (changes: NodeData) => changeNodeData(id, changes)
		return {
			node,
			nodeId: id,
			nodeType: type,
			selected: true,
			state,
			refs: edges.filter(({ targetId }) => targetId === id).map(({ sourceId }) => sourceId),
			update: (patch) => changeNode(id, patch),
			setState: (key, value) => updateState({ [key]: value }),
			updateState,
			execute: () => executeNode(id),
			delete: () => deleteNode(id),
			// The node from the render serves only if the store no longer has it.
			duplicate: () => duplicateNode(nodeById(id) ?? node),
			select: () => {},
			close: () => setSelectedNodeIds([]),
			emit: () => {},
		}
	}, [node, edges])
}
