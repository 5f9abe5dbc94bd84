/*
 * Gives plugins their functions for reading and changing the open canvas. Reads return what the
 * stores hold at the moment of the call. Most changes to the board go through `edit`, after
 * missing fields have been filled in, while the selection, the camera and the theme colour are set
 * directly. Positions are in canvas coordinates, and the two conversion methods relate them to the
 * browser window.
 */
import {
	type CanvasEdge,
	type CanvasNode,
	isBuiltinType,
	newNodeId,
	type Point,
	removeNodesCascade,
	screenToCanvasPoint,
	type Viewport,
} from '#shared'
import type { ToastKind } from '../../ui'
import { DEFAULT_EDGE_COLOR } from '../defaultColors'
import { arrangeBoard } from '../layout/arrangeBoard'
import type { LayoutMode } from '../layout/layoutNodes'
import { createNode, getNodeDef } from '../registry/nodeRegistry'
import { nodeById, setCamera, setNodes, setSelectedEdgeId, setSelectedNodeIds, useCamera, useCanvas } from '../store'
import { changeNodeForPlugin, deleteEdge } from '../workspace/actions/changeBoard'
import { layerColor, layerForNewNodes, newEdge } from '../workspace/actions/place'
import { completeNode } from '../workspace/completeBoard'
import { playSound, showToast } from '../workspace/feedback'
import { asOneStep, edit } from '../workspace/steps'
import { freezeEvents, resumeEvents } from './canvasEvents'

const DEFAULT_PLACE: Point = { x: 300, y: 300 }
const { getState } = useCanvas

/**
 * Only the fields listed below are taken from `given`. Others, such as `parentId` or `locked`, are
 * dropped, so a new node always starts outside of any container.
 */
function addNode(given: Partial<CanvasNode> = {}): CanvasNode {
	const { nodes } = getState()
	const type = given.type || 'process'
	// A second node of the same id could never be reached.
	const id = given.id && !nodeById(given.id) ? given.id : newNodeId()
	// The sizes come from the type's definition even for built-in types, with 200 by 90 if it
	// names none.
	const { width = 200, height = 90, ...made } = createNode(type, id, DEFAULT_PLACE)
	// Built-in types get the label, colour and icon below. Only plugins' types use those of their definition.
	const usual = getNodeDef(type) && !isBuiltinType(type) ? made : undefined
	// `||` replaces an empty label, layer id, colour or icon by a default, whereas `??` keeps an
	// empty description and a coordinate of 0. The data is merged key by key at the top level
	// only: a given `pages` array replaces the default one as a whole.
	const node = completeNode({
		id,
		type,
		label: given.label || usual?.label || 'New Node',
		description: given.description ?? usual?.description ?? '',
		x: given.x ?? DEFAULT_PLACE.x,
		y: given.y ?? DEFAULT_PLACE.y,
		width: given.width ?? width,
		height: given.height ?? height,
		layerId: given.layerId || layerForNewNodes(),
		color: given.color || usual?.color || '#3b82f6',
		icon: given.icon || usual?.icon || 'Zap',
		data: { ...usual?.data, ...given.data },
	})
	edit({ nodes: [...nodes, node] })
	return node
}

type GivenEdge = Pick<CanvasEdge, 'sourceId' | 'targetId'> & Partial<CanvasEdge>

/**
 * The colour is the given one, else that of the source node's layer, else the general default. An
 * `id`, `style` or `animated` in the argument is ignored.
 */
function addEdge({ sourceId, targetId, sourcePort, targetPort, label, color }: GivenEdge): CanvasEdge {
	// An empty id counts as missing too. The error is thrown before anything is changed.
	if (!sourceId || !targetId) throw new TypeError('An edge needs a sourceId and a targetId')
	const edge = newEdge({
		sourceId,
		targetId,
		sourcePort: sourcePort ?? 'right',
		targetPort: targetPort ?? 'left',
		label: label ?? '',
		color: color ?? layerColor(nodeById(sourceId)) ?? DEFAULT_EDGE_COLOR,
	})
	edit({ edges: [...getState().edges, edge] })
	playSound('connect')
	return edge
}

/**
 * Looked up at each call, because the canvas may move, resize or be absent from the page. Without
 * it, both conversions return `undefined`.
 */
const containerBox = (): DOMRect | undefined =>
	document.querySelector('[data-vellora-canvas-container]')?.getBoundingClientRect()

/** What plugins can do with the open canvas. Each method acts on the document as it is at that moment. */
export const canvasHostApi = {
	getNodes: () => getState().nodes,
	getEdges: () => getState().edges,
	getLayers: () => getState().layers,
	getViewport: (): Viewport => useCamera.getState(),
	setViewport(view: Partial<Viewport>): void {
		// Ignores invalid numbers, because a single one would move the whole board out of sight.
		const given = Object.entries(view).filter(
			([name, value]) => Number.isFinite(value) && (name !== 'zoom' || value > 0),
		)
		// Fields that were left out or rejected keep their value: `{ x: 5, zoom: 0 }` moves the
		// view to x = 5 and leaves y and zoom alone.
		setCamera((before) => ({ ...before, ...Object.fromEntries(given) }))
	},
	setSelectedNodeIds: (ids: string[]): void => setSelectedNodeIds(ids),
	setSelectedEdgeId: (id?: string | null): void => setSelectedEdgeId(id ?? undefined),

	addNode,
	updateNode(id: string, patch: Partial<CanvasNode>): void {
		const node = nodeById(id)
		// `id` is spread last, so a patch can't rename a node and cut it off from its edges. An
		// unknown id does nothing.
		if (node) changeNodeForPlugin(id, completeNode({ ...node, ...patch, id }))
	},
	deleteNode(id: string): void {
		const { nodes, edges } = getState()
		edit(removeNodesCascade(nodes, edges, [id]))
	},
	addEdge,
	deleteEdge,

	executeAutoLayout(mode: LayoutMode = 'grid'): void {
		const { nodes, edges, layers } = getState()
		// `arrangeBoard` returns `undefined` if there is nothing to arrange, and then the same
		// list is passed on.
		edit({ nodes: arrangeBoard(nodes, edges, mode, { layers }) ?? nodes })
	},
	/** Colours every node, without an undo step. */
	applyTheme: (color: string): void => setNodes((nodes) => nodes.map((node) => ({ ...node, color }))),
	notify: (message: string, kind?: ToastKind): void => showToast(message, kind),

	freezeEvents,
	resumeEvents,
	/** Makes one undo step of all that the function changes before it returns. */
	runAtomic: asOneStep,

	screenToCanvas(x: number, y: number): Point | undefined {
		const box = containerBox()
		return box && screenToCanvasPoint({ clientX: x, clientY: y }, useCamera.getState(), box)
	},
	// Scales first, then adds the camera's offset and the container's corner. With `left` 100,
	// zoom 2 and a camera x of 30, canvas x 50 becomes 100 + 50 * 2 + 30 = 230.
	canvasToScreen(x: number, y: number): Point | undefined {
		const box = containerBox()
		const view = useCamera.getState()
		return box && { x: box.left + x * view.zoom + view.x, y: box.top + y * view.zoom + view.y }
	},
}
