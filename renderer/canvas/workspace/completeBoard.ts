import {
	type Board,
	type CanvasEdge,
	type CanvasNode,
	DEFAULT_LAYERS,
	type Layer,
	newEdgeId,
	newLayerId,
	newNodeId,
} from '#shared'
import { createNode } from '../registry/nodeRegistry'

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''
const isString = (value: unknown): value is string => typeof value === 'string'
const isYesOrNo = (value: unknown): value is boolean => typeof value === 'boolean'
const isOptional = (test: (value: unknown) => boolean) => (value: unknown) => value === undefined || test(value)
const PORTS: unknown[] = ['top', 'right', 'bottom', 'left', undefined]

type Tests<Item> = { [Field in keyof Item]?: (value: unknown) => boolean }

const NODE_TESTS: Tests<CanvasNode> = {
	id: isText,
	type: isText,
	label: isString,
	name: isOptional(isString),
	description: isOptional(isString),
	color: isOptional(isString),
	icon: isOptional(isString),
	layerId: isString,
	x: Number.isFinite,
	y: Number.isFinite,
	width: Number.isFinite,
	height: Number.isFinite,
	parentId: isOptional(isString),
	collapsed: isOptional(isYesOrNo),
	data: isOptional((data) => typeof data === 'object' && !Array.isArray(data)),
}
const EDGE_TESTS: Tests<CanvasEdge> = {
	id: isText,
	sourceId: isText,
	targetId: isText,
	label: isString,
	color: isString,
	animated: isYesOrNo,
	style: isText,
	sourcePort: (port) => PORTS.includes(port),
	targetPort: (port) => PORTS.includes(port),
}
const LAYER_TESTS: Tests<Layer> = {
	id: isText,
	name: isString,
	color: isString,
	visible: isYesOrNo,
	locked: isYesOrNo,
}

/**
 * Returns the item itself if all its fields can be saved, or else a copy with defaults in place of the others. A number
 * in place of a text becomes a text, because files written by hand may have numbers as ids.
 */
function complete<Item extends object>(item: Item, tests: Tests<Item>, defaultsOf: () => Partial<Item>): Item {
	const broken = (Object.keys(tests) as (keyof Item)[]).filter((field) => !tests[field]?.(item[field]))
	if (broken.length === 0) return item
	const completed = { ...item }
	const defaults = defaultsOf()
	for (const field of broken) {
		const asText = typeof item[field] === 'number' ? String(item[field]) : undefined
		const value = tests[field]?.(asText) ? (asText as Item[typeof field]) : defaults[field]
		if (value === undefined) delete completed[field]
		else completed[field] = value
	}
	return completed
}

/** If two records have the same id, the second gets a new one. All references to the id then mean the first. */
function withOwnIds<Item extends { id: string }>(items: Item[], newId: () => string): Item[] {
	const taken = new Set<string>()
	return items.map((item) => {
		const own = taken.has(item.id) ? { ...item, id: newId() } : item
		taken.add(own.id)
		return own
	})
}

export const completeNode = (node: CanvasNode): CanvasNode =>
	complete(node, NODE_TESTS, () => createNode(isText(node.type) ? node.type : 'custom', newNodeId(), { x: 0, y: 0 }))

/** Edges that lack an end are dropped. */
export const completeEdges = (edges: readonly CanvasEdge[]): CanvasEdge[] =>
	edges
		.map((edge) =>
			complete(edge, EDGE_TESTS, () => ({
				id: newEdgeId(),
				label: '',
				color: '',
				animated: true,
				style: 'curved' as const,
			})),
		)
		.filter((edge) => edge.sourceId && edge.targetId)

const completeLayer = (layer: Layer): Layer =>
	complete(layer, LAYER_TESTS, () => ({ ...DEFAULT_LAYERS[0], name: '', id: newLayerId() }))

const recordsOf = <Item>(list: Item[]): Item[] => list.filter((item) => typeof item === 'object' && item !== null)

/**
 * Repairs records that lack fields or have wrong ones, as those of plugins, templates and edited files may. A single
 * node without a size would make every later save of its canvas fail, and one with a number as its name would crash the
 * page that draws it. Missing lists stay missing. Returns the board itself if it was complete.
 */
export function completeBoard(board: Board): Board {
	const { nodes, edges, layers, activeLayerId } = board
	const completed = {
		...board,
		...(Array.isArray(nodes) && { nodes: withOwnIds(recordsOf(nodes).map(completeNode), newNodeId) }),
		...(Array.isArray(edges) && { edges: withOwnIds(completeEdges(recordsOf(edges)), newEdgeId) }),
		...(Array.isArray(layers) && { layers: withOwnIds(recordsOf(layers).map(completeLayer), newLayerId) }),
		activeLayerId: activeLayerId === undefined ? undefined : String(activeLayerId),
	}
	const needsNone = (['nodes', 'edges', 'layers'] as const).every((list) =>
		hasSameRecords(completed[list], board[list]),
	)
	return needsNone && completed.activeLayerId === activeLayerId ? board : completed
}

const hasSameRecords = (a: unknown[] | undefined, b: unknown[] | undefined): boolean =>
	a?.length === b?.length && a?.every((record, index) => record === b?.[index]) === true
