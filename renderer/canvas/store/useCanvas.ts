import { create } from 'zustand'
import { type CanvasEdge, type CanvasNode, DEFAULT_LAYER_ID, type Layer } from '#shared'
import { applyUpdate, type Update } from './update'
import { zoomTo } from './useCamera'

/**
 * The open canvas: document, selection and tool. It lives outside React; the camera has a store of its own, so that
 * nothing here is told when the view moves.
 *
 * - In a component, select what it draws: `useCanvas((canvas) => canvas.toolMode)`. One node: `useNode(id)`.
 * - Anywhere else `useCanvas.getState()` is the latest state, also after an `await`.
 * - Change the document with `setBoard` (several lists, one notice), `setNodes`, `setEdges` or `updateNode`. Lists and
 *   records are replaced, never written into, and a node that did not change keeps its object: that is what React and
 *   the caches in `boardIndex` go by.
 * - Watch it with `useCanvas.subscribe((now, before) => now.nodes !== before.nodes && …)`.
 *
 * A drag moves nodes on the screen only; it reaches the document once, through `onUpdateNodePosition`, when it ends.
 */
export interface CanvasState {
	nodes: CanvasNode[]
	edges: CanvasEdge[]
	layers: Layer[]
	/** New nodes go to this layer. */
	activeLayerId: string
	toolMode: ToolMode
	selectedNodeIds: string[]
	selectedEdgeId: string | undefined
}

export type ToolMode = 'select' | 'pan' | 'connect'
export type Document = Pick<CanvasState, 'nodes' | 'edges' | 'layers' | 'activeLayerId'>

export const useCanvas = create<CanvasState>()(() => ({
	nodes: [],
	edges: [],
	layers: [],
	activeLayerId: DEFAULT_LAYER_ID,
	toolMode: 'select',
	selectedNodeIds: [],
	selectedEdgeId: undefined,
}))

const { getState, setState } = useCanvas

export const setBoard = (board: Partial<Document>): void => setState(board)
export const setNodes = (nodes: Update<CanvasNode[]>): void => setState({ nodes: applyUpdate(nodes, getState().nodes) })
export const setEdges = (edges: Update<CanvasEdge[]>): void => setState({ edges: applyUpdate(edges, getState().edges) })

export const updateNode = (id: string, patch: Partial<CanvasNode>): void =>
	setNodes((nodes) => nodes.map((node) => (node.id === id ? { ...node, ...patch } : node)))

export function setSelectedNodeIds(ids: Update<string[]>): void {
	const before = getState().selectedNodeIds
	const selectedNodeIds = applyUpdate(ids, before)
	if (selectedNodeIds.length === before.length && selectedNodeIds.every((id, index) => id === before[index])) return
	setState({ selectedNodeIds })
}

export function setSelectedEdgeId(selectedEdgeId: string | undefined): void {
	if (selectedEdgeId !== getState().selectedEdgeId) setState({ selectedEdgeId })
}

/** Only the pan tool works at any zoom: choosing another one goes back to 1. */
export function setToolMode(toolMode: ToolMode): void {
	if (toolMode === getState().toolMode) return
	setState({ toolMode })
	if (toolMode !== 'pan') zoomTo(1)
}
