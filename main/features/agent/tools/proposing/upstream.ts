import {
	type Board,
	type CanvasNode,
	lendsOf,
	nodeDisplayName,
	type OpNode,
	type PlannedOp,
	type WiredNodes,
} from '#shared'

/** A new node. Its default size and aspect ratio are those of an empty image or video node. */
const placed = (id: string, { data, ...node }: OpNode) =>
	({ width: 180, height: 320, ...node, id, data: { aspectRatio: '9:16', ...data } }) as CanvasNode

/** The board together with the nodes and edges that a proposal adds. */
export const boardWith = (board: Board | null, ops: readonly PlannedOp[]): WiredNodes => ({
	nodes: [...(board?.nodes ?? []), ...ops.flatMap((op) => (op.op === 'add_node' ? [placed(op.id, op.node)] : []))],
	edges: [...(board?.edges ?? []), ...ops.filter((op) => op.op === 'add_edge')],
})

/** Remarks for the agent about nodes that are wired into this one but add nothing to its generation. */
export const uselessSources = (nodeId: string, { nodes, edges }: WiredNodes, lent: (node: CanvasNode) => unknown) =>
	edges.flatMap(({ sourceId, targetId }) => {
		if (targetId !== nodeId) return []
		const source = nodes.find(({ id }) => id === sourceId)
		if (!source) return [`Edge target node ${sourceId} does not exist, skipped`]
		if (source.type === 'style' || lent(source)) return []
		const name = `Upstream "${nodeDisplayName(source) || source.id}"`
		return lendsOf(source.type).length > 0
			? [`${name} has no asset yet`]
			: [`${name} is a ${source.type} node, skipping auto-resolve`]
	})
