import { type CanvasEdge, type CanvasNode, DEFAULT_LAYERS, type Layer, newEdgeId, newLayerId, newNodeId } from '#shared'
import { createNode } from '../registry/nodeRegistry'
import type { Document } from '../store'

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
	layerId: isString,
	x: Number.isFinite,
	y: Number.isFinite,
	width: Number.isFinite,
	height: Number.isFinite,
	parentId: isOptional(isString),
	collapsed: isOptional(isYesOrNo),
}
const EDGE_TESTS: Tests<CanvasEdge> = {
	id: isText,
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

/** The item itself when all its fields can be saved; else a copy with defaults in place of those that cannot. */
function complete<Item extends object>(item: Item, tests: Tests<Item>, defaultsOf: () => Partial<Item>): Item {
	const broken = (Object.keys(tests) as (keyof Item)[]).filter((field) => !tests[field]?.(item[field]))
	if (broken.length === 0) return item
	const completed = { ...item }
	const defaults = defaultsOf()
	for (const field of broken) {
		if (defaults[field] === undefined) delete completed[field]
		else completed[field] = defaults[field]
	}
	return completed
}

export const completeNode = (node: CanvasNode): CanvasNode =>
	complete(node, NODE_TESTS, () => createNode(isText(node.type) ? node.type : 'custom', newNodeId(), { x: 0, y: 0 }))

/** Edges that lack an end are dropped. */
export const completeEdges = (edges: readonly CanvasEdge[]): CanvasEdge[] =>
	edges
		.filter((edge) => isText(edge.sourceId) && isText(edge.targetId))
		.map((edge) =>
			complete(edge, EDGE_TESTS, () => ({ id: newEdgeId(), label: '', color: '', animated: true, style: 'curved' })),
		)

/**
 * Fills in what records of plugins, templates and edited files may lack: a single one without a size or a label would
 * make every later save of its canvas fail.
 */
export const completeBoard = (board: Document): Document => ({
	...board,
	nodes: board.nodes.map(completeNode),
	edges: completeEdges(board.edges),
	layers: board.layers.map((layer) =>
		complete(layer, LAYER_TESTS, () => ({ ...DEFAULT_LAYERS[0], name: '', id: newLayerId() })),
	),
})
