import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type CanvasEdge, type CanvasNode, isContainer } from '#shared'
import { type LodLevel, lodLevelAt } from '../nodes/lodLevel'
import { boardIndex, useCanvas, useView } from '../store'
import { drawnIn } from './culling'
import { useDrawnView } from './drawnView'
import { useFrameLater, useGradually } from './useGradually'

/** While the view moves, up to this many missing nodes get their elements before they can be seen. */
const MIN_MISSED = 50
const NOTHING = { nodes: [], edges: [] }

export interface DrawnBoard {
	/** Nodes with an element of their own, and the detail each is drawn in. */
	nodes: ReadonlyMap<string, LodLevel>
	edges: readonly CanvasEdge[]
	/**
	 * Nodes and edges without an element. They are painted, because thousands may be in a view that is zoomed far out.
	 */
	painted: { nodes: readonly CanvasNode[]; edges: readonly CanvasEdge[] }
	/** Many nodes are still missing. They are drawn in the next frames. */
	isFilling: boolean
}

/** Which nodes and edges are worth drawing at the moment, and how. */
export function useDrawnBoard(): DrawnBoard {
	const document = useCanvas(useShallow(({ nodes, edges, layers }) => ({ nodes, edges, layers })))
	const { nodes } = document
	const view = useDrawnView()
	const { area, zoom } = view
	const kept = useKept()
	const lodLevel = lodLevelAt(zoom)

	const near = useMemo(() => drawnIn(area, document, kept), [area, document, kept])
	const wanted = useMemo(() => {
		const { boxes } = boardIndex(nodes)
		const isElement = (id: string) => lodLevel < 2 || kept.nodes.has(id) || isContainer(boxes.get(id)!.node)
		return new Map([...near.nodeIds].filter(isElement).map((id) => [id, lodLevel]))
	}, [near, nodes, kept, lodLevel])
	const drawn = useGradually(wanted, { view, urgent: kept.nodes })
	const isWhole = drawn === wanted && lodLevel < 2

	const edges = useMemo(() => {
		if (isWhole) return near.edges
		// An edge appears with the first of its nodes, or at once if it only crosses the view and has no node there.
		const crosses = (source: string, target: string) => lodLevel < 2 && !wanted.has(source) && !wanted.has(target)
		return near.edges.filter(
			({ id, sourceId, targetId }) =>
				drawn.has(sourceId) || drawn.has(targetId) || kept.edges.has(id) || crosses(sourceId, targetId),
		)
	}, [near, wanted, drawn, isWhole, kept, lodLevel])

	// One frame removes the elements and paints the edges, and the next one paints the nodes. The backdrop shows the nodes
	// until then.
	const paintsNodes = useFrameLater(lodLevel === 2)
	const painted = useMemo(() => {
		if (lodLevel < 2) return NOTHING
		const elements = new Set(edges)
		return {
			nodes: paintsNodes ? withoutElement(near.nodeIds, wanted, nodes) : [],
			edges: near.edges.filter((edge) => !elements.has(edge)),
		}
	}, [near, wanted, nodes, edges, lodLevel, paintsNodes])

	const isFilling = useMemo(() => {
		if (lodLevel === 2 && !paintsNodes) return true
		let missed = 0
		if (drawn !== wanted) for (const id of wanted.keys()) if (!drawn.has(id)) missed++
		return missed > (view.isMoving ? MIN_MISSED : 0)
	}, [drawn, wanted, view.isMoving, lodLevel, paintsNodes])

	return { nodes: drawn, edges, painted, isFilling }
}

/** The nodes to paint, at their absolute places. Only those that lie on the canvas itself, not in a container. */
function withoutElement(near: ReadonlySet<string>, drawn: ReadonlyMap<string, LodLevel>, nodes: readonly CanvasNode[]) {
	const { boxes, containerOf } = boardIndex(nodes)
	return [...near].flatMap((id) => {
		const { node, x, y } = boxes.get(id)!
		if (drawn.has(id) || containerOf.has(id) || isContainer(node)) return []
		return node.parentId ? { ...node, x, y } : node
	})
}

/** The nodes and edges that the user works on. They keep their element even outside the view. */
function useKept() {
	const selectedNodeIds = useCanvas((canvas) => canvas.selectedNodeIds)
	const selectedEdgeId = useCanvas((canvas) => canvas.selectedEdgeId)
	const draggedNodeId = useView((view) => view.draggedNodeId)
	const focusedNodeId = useView((view) => view.focusedNodeId)
	const editedEdgeId = useView((view) => view.editedEdgeId)
	return useMemo(
		() => ({
			nodes: idSet(...selectedNodeIds, draggedNodeId, focusedNodeId),
			edges: idSet(selectedEdgeId, editedEdgeId),
		}),
		[selectedNodeIds, draggedNodeId, focusedNodeId, selectedEdgeId, editedEdgeId],
	)
}

const idSet = (...ids: (string | undefined)[]): ReadonlySet<string> => new Set(ids.filter((id) => id !== undefined))
