/*
 * Gathers in one object what plugins may read and change on the open canvas. Many members are
 * functions of `canvasHostApi` passed on as they are; the others add searches, moves of the view
 * and checked batches. The board is read afresh at each call, so the object holds no copy that
 * could grow stale. Positions come from the boxes of `boardIndex`, which give a node inside a
 * group its place on the board, not the one relative to its parent. A batch is first checked
 * against the current board and then applied by `applyPlannedOps` within `runAtomic`.
 */
import {
	boundsOf,
	type CanvasEdge,
	type CanvasNode,
	checkCanvasOps,
	type Layer,
	type PlannedOp,
	type Point,
	type Rect,
} from '#shared'
import { serializeBoardExport } from '../../canvas/export/boardJson'
import { boardSvgToPng } from '../../canvas/export/boardPicture'
import { historyStatus } from '../../canvas/history/historyStatus'
import { canvasEvents, selectionAccess } from '../../canvas/host-api/canvasEvents'
import { canvasHostApi } from '../../canvas/host-api/canvasHostApi'
import { tell } from '../../canvas/host-api/eventBus'
import { registerNodeBody, registerNodeDef, registerNodeOverlay } from '../../canvas/registry/nodeRegistry'
import { boardIndex, nodeById, useCanvasBox } from '../../canvas/store'
import { applyPlannedOps } from './applyPlannedOps'
import { findPath } from './findPath'

/**
 * These functions are called without their object, so they must not rely on `this`.
 */
const { getNodes, getEdges, getLayers, getViewport, setViewport, updateNode, ...host } = canvasHostApi

/**
 * The zoom is the caller's or 1, whatever the size of the nodes. Ids without a box are left out,
 * and if none remains the view stays as it is.
 */
function centreOn(ids: readonly string[], { zoom = 1 }: { zoom?: number } = {}): void {
	const { boxes } = boardIndex()
	const bounds = boundsOf(ids.flatMap((id) => boxes.get(id) ?? []))
	if (!bounds) return
	const { width, height } = useCanvasBox.getState()
	const centre = { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 }
	// A board point p is shown at p * zoom + offset, so this offset puts the centre in the middle.
	// With a width of 800, a centre at 1100 and zoom 2, x is 400 - 2200 = -1800.
	setViewport({ x: width / 2 - centre.x * zoom, y: height / 2 - centre.y * zoom, zoom })
}

/**
 * The borders count as inside: a box from 0 to 100 holds both 0 and 100.
 */
const holds = (box: Rect, { x, y }: Point): boolean =>
	x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height

/**
 * Keeps the order of the board's list, not that in which the nodes were selected.
 */
const selectedNodes = (): CanvasNode[] => {
	const selected = new Set(selectionAccess.getSelectedNodeIds())
	return getNodes().filter(({ id }) => selected.has(id))
}

/** Lets `applyOps` take the changes that `agent.invoke` returns. They name a new node by `id` instead of `tempId`. */
function withTempId(op: unknown): unknown {
	// `Object` turns null into an empty object, so a malformed entry reaches the check unchanged
	// instead of throwing here. A `tempId` that is given wins over `id`.
	const { op: kind, id, tempId = id } = Object(op)
	return kind === 'add_node' ? { ...Object(op), tempId } : op
}

/** The open canvas as plugins see and change it. */
export const canvasFacade = {
	getNodes,
	getEdges,
	getLayers,
	getViewport,
	/** The board in one line, for models that read it. */
	getContextSummary(): string {
		// Two nodes and an edge give `a:image, b:video | edge a->b`. An empty board gives an empty
		// string, for which `buildAgentSystemPrompt` leaves out the canvas section.
		const nodes = getNodes().map(({ id, type }) => `${id}:${type}`)
		const edges = getEdges().map(({ sourceId, targetId }) => `edge ${sourceId}->${targetId}`)
		return [nodes.join(', '), edges.join(', ')].filter(Boolean).join(' | ')
	},
	getNodeById: (id: string): CanvasNode | undefined => nodeById(id),
	getEdgeById: (id: string): CanvasEdge | undefined => getEdges().find((edge) => edge.id === id),
	getCanvasBounds() {
		const bounds = boundsOf([...boardIndex().boxes.values()])
		if (!bounds) return null
		const { x, y, width, height } = bounds
		return { minX: x, minY: y, maxX: x + width, maxY: y + height }
	},
	findNodes: (isWanted: (node: CanvasNode) => boolean): CanvasNode[] => getNodes().filter((node) => isWanted(node)),
	/** Returns one node: the last in the board's list whose box contains the point. */
	findNodesAtPoint(x: number, y: number, isExcluded?: (node: CanvasNode) => boolean): CanvasNode | null {
		const { boxes } = boardIndex()
		const isHit = (node: CanvasNode) => {
			const box = boxes.get(node.id)
			return box !== undefined && holds(box, { x, y }) && !isExcluded?.(node)
		}
		return getNodes().findLast(isHit) ?? null
	},
	getConnectedEdges: (id: string) => ({
		outgoing: getEdges().filter(({ sourceId }) => sourceId === id),
		incoming: getEdges().filter(({ targetId }) => targetId === id),
	}),
	findPath: (from: string, to: string): string[] | null => findPath(getNodes(), getEdges(), from, to),

	setViewport,
	fitView: (options?: { zoom?: number }): void =>
		centreOn(
			getNodes().map(({ id }) => id),
			options,
		),
	zoomTo: (id: string, options?: { zoom?: number }): void => centreOn([id], options),
	zoomToSelection: (options?: { zoom?: number }): void => centreOn(selectionAccess.getSelectedNodeIds(), options),
	exportViewportAsPng: async ({ scale }: { scale?: number } = {}): Promise<string | null> =>
		(await boardSvgToPng(getNodes(), getEdges(), getLayers(), scale)) ?? null,
	exportProject: (): string => serializeBoardExport(getNodes(), getEdges(), getLayers()),

	addNode: host.addNode,
	updateNode,
	setNodeVisual: updateNode,
	deleteNode: host.deleteNode,
	addEdge: host.addEdge,
	deleteEdge: host.deleteEdge,
	executeAutoLayout: host.executeAutoLayout,
	/** Applies a batch of changes as one undo step. If one of them is wrong, throws and changes nothing. */
	async applyOps(ops: unknown[]): Promise<PlannedOp[]> {
		const nodes = getNodes()
		// Anything but an array goes to the check as it is, since `map` would fail on it.
		const plan = checkCanvasOps(Array.isArray(ops) ? ops.map(withTempId) : ops, {
			nodeIds: nodes.map(({ id }) => id),
			edgeIds: getEdges().map(({ id }) => id),
			parentOf: new Map(nodes.flatMap(({ id, parentId }) => (parentId ? [[id, parentId] as const] : []))),
		})
		if (!plan.ok) {
			const lines = plan.errors.map(({ index, code, message }) => `  [${index}] ${code}: ${message}`)
			throw new Error([`applyOps validation failed (${lines.length} error(s)):`, ...lines].join('\n'))
		}
		// `applyPlannedOps` may make several edits and layouts; `runAtomic` joins them into one
		// undo step. The check has to come before, as nothing here takes back a half-applied
		// batch.
		host.runAtomic(() => applyPlannedOps(plan.ops))
		return plan.ops
	},

	selectNodes(ids: string[]): void {
		host.setSelectedNodeIds(ids)
		// Called without an id to clear the selected edge, so that nodes and an edge aren't
		// selected together.
		host.setSelectedEdgeId()
	},
	clearSelection(): void {
		// Names the object instead of `this`, so that plugins can take the method off it.
		canvasFacade.selectNodes([])
	},
	selection: {
		getNodes: selectedNodes,
		getLayers(): Layer[] {
			// Several selected nodes may share a layer; the set makes it appear once, in the order
			// of the board's layers.
			const layerIds = new Set(selectedNodes().map(({ layerId }) => layerId))
			return getLayers().filter(({ id }) => layerIds.has(id))
		},
		onChange: selectionAccess.subscribe,
	},

	// Only sends an event to the window, so it works through a listener there and doesn't tell
	// whether anything was undone.
	undo: (): void => void dispatchEvent(new Event('vellora:canvas-undo')),
	redo: (): void => void dispatchEvent(new Event('vellora:canvas-redo')),
	canUndo: (): boolean => historyStatus.get().canUndo,
	canRedo: (): boolean => historyStatus.get().canRedo,
	onHistoryChange: (listener: () => void): (() => void) => historyStatus.on(() => tell('history', listener)),
	runAtomic: host.runAtomic,

	on: canvasEvents.on,
	freezeEvents: host.freezeEvents,
	resumeEvents: host.resumeEvents,
	screenToCanvas: host.screenToCanvas,
	canvasToScreen: host.canvasToScreen,

	registerNodeDef,
	registerNodeBody,
	registerNodeOverlay,
}

/**
 * Derived from the object, so a member added above also becomes part of `CanvasSubsystems`.
 */
export type CanvasFacade = typeof canvasFacade
