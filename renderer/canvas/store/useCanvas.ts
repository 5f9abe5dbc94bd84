import { create } from 'zustand'
import { type CanvasEdge, type CanvasNode, DEFAULT_LAYER_ID, type Layer } from '#shared'
import { applyUpdate, type Update } from './update'
import { zoomTo } from './useCamera'

/**
 * The open canvas: document, selection and tool. It lives outside React. The camera has a store of its own, so moving
 * the view doesn't call the listeners of this one.
 *
 * - In a component, select what it draws: `useCanvas((canvas) => canvas.toolMode)`. One node: `useNode(id)`.
 * - Anywhere else `useCanvas.getState()` is the latest state, also after an `await`.
 * - Change the document with `setBoard` (several lists at once), `setNodes`, `setEdges` or `updateNode`. Replace lists
 *   and records, never write into them, and keep the object of a node that did not change. React and the caches in
 *   `boardIndex` compare these objects.
 * - If some nodes have to change whenever others do, `registerFollowUp` makes that a part of the same change.
 * - Watch it with `useCanvas.subscribe((now, before) => now.nodes !== before.nodes && …)`.
 *
 * A drag moves nodes on the screen only. It changes the document when it ends, through `onUpdateNodePosition` and
 * `onNodeDragEnd`.
 */
export interface CanvasState {
	nodes: CanvasNode[]
	edges: CanvasEdge[]
	layers: Layer[]
	/** The chosen layer. `layerForNewNodes` returns it while it is visible. */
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

/**
 * Returns the nodes of `now`, after adapting those that depend on what has changed since `before`. Prompts, for
 * example, mention pictures by a number that changes with the wires.
 */
export type FollowUp = (now: WiredBoard, before: WiredBoard) => CanvasNode[]
export type WiredBoard = Pick<CanvasState, 'nodes' | 'edges'>

const noFollowUp: FollowUp = ({ nodes }) => nodes
let followUp = noFollowUp

/** Runs `registered` as a part of each `setBoard`, until the returned function is called. */
export function registerFollowUp(registered: FollowUp): () => void {
	followUp = registered
	return () => {
		followUp = noFollowUp
	}
}

export const withFollowUp: FollowUp = (now, before) => followUp(now, before)

export function setBoard(board: Partial<Document>): void {
	const before = getState()
	setState({ ...board, nodes: followUp({ ...before, ...board }, before) })
}
export const setNodes = (nodes: Update<CanvasNode[]>): void => setBoard({ nodes: applyUpdate(nodes, getState().nodes) })
export const setEdges = (edges: Update<CanvasEdge[]>): void => setBoard({ edges: applyUpdate(edges, getState().edges) })

/**
 * Shows a stored board, or one from the undo steps. The follow-up isn't run, because its changes are in that board
 * already.
 */
export const showBoard = (board: Partial<Document>): void => setState(board)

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

/** Changing to any tool but the pan tool also sets the zoom back to 1. */
export function setToolMode(toolMode: ToolMode): void {
	if (toolMode === getState().toolMode) return
	setState({ toolMode })
	if (toolMode !== 'pan') zoomTo(1)
}
