/*
 * Turns a document into a handful of `Path2D` objects that the backdrop can fill and stroke in a
 * few calls. Nodes and containers get one path each, while dots and edges are grouped by colour,
 * since a path is painted in one colour at a time. The result for the last document is kept at
 * module level and shared by later calls, so callers must not add to it.
 */
import { type CanvasEdge, isContainer } from '#shared'
import { DEFAULT_EDGE_COLOR, DEFAULT_NODE_COLOR } from '../defaultColors'
import { edgeControlPoints, edgeEnds } from '../edges/edgeGeometry'
import { endBox } from '../edges/endBox'
import { boardIndex } from '../store'
import { type Document, visibility } from './culling'

/** A whole board as a few paths, in canvas units, so that even thousands of nodes are painted quickly. */
export interface BoardPaths {
	nodes: Path2D
	containers: Path2D
	/** The dot on each node, by colour. */
	dots: Map<string, Path2D>
	edges: Map<string, Path2D>
}

let latest: { document: Document; paths: BoardPaths } | undefined

export function boardPaths(document: Document): BoardPaths {
	const { nodes, edges, layers } = document
	const known = latest?.document
	// Compared by identity, so a change of the selection or the tool keeps the paths. Nodes, edges
	// and layers must therefore be replaced when they change, because an array altered in place
	// would leave the old paths in use.
	if (known?.nodes !== nodes || known.edges !== edges || known.layers !== layers)
		latest = { document, paths: pathsOf(document) }
	return latest!.paths
}

function pathsOf(document: Document): BoardPaths {
	const { boxes } = boardIndex(document.nodes)
	const { showsNode, showsEdge } = visibility(document)
	const paths: BoardPaths = { nodes: new Path2D(), containers: new Path2D(), dots: new Map(), edges: new Map() }
	for (const [id, { node, x, y, width, height }] of boxes) {
		if (!showsNode(id)) continue
		// Containers go into their own path, because they are only outlined, and they get no dot.
		if (isContainer(node)) {
			paths.containers.rect(x, y, width, height)
			continue
		}
		paths.nodes.rect(x, y, width, height)
		// For a height of 100 the radius is 16. The dot's centre is then 24 from the left edge,
		// which leaves a gap of 8.
		const radius = height * 0.16
		const dots = pathFor(paths.dots, node.color || DEFAULT_NODE_COLOR)
		// Moves to where the arc starts, at angle 0. Otherwise a line would join this dot to the
		// previous one of the same colour.
		dots.moveTo(x + 2.5 * radius, y + height / 2)
		dots.arc(x + 1.5 * radius, y + height / 2, radius, 0, 2 * Math.PI)
	}
	const layerColors = new Map(document.layers.map((layer) => [layer.id, layer.color]))
	for (const edge of document.edges) {
		const source = endBox(edge.sourceId)
		const target = endBox(edge.targetId)
		if (!source || !target || !showsEdge(edge)) continue
		// The edge's own colour comes first, then that of the source node's layer, then the
		// default. An empty colour counts as none.
		const color = edge.color || layerColors.get(boxes.get(edge.sourceId)!.node.layerId) || DEFAULT_EDGE_COLOR
		addEdge(pathFor(paths.edges, color), edge, edgeEnds(edge, source, target))
	}
	return paths
}

export function addEdge(path: Path2D, edge: CanvasEdge, { p1, p2 }: ReturnType<typeof edgeEnds>): void {
	// Starts a new subpath, so that edges sharing a colour aren't joined to each other.
	path.moveTo(p1.x, p1.y)
	if (edge.style === 'straight') {
		path.lineTo(p2.x, p2.y)
		return
	}
	// The ports only bend the curve. A straight edge ignores them here.
	const { cp1, cp2 } = edgeControlPoints(p1, p2, edge.sourcePort, edge.targetPort)
	path.bezierCurveTo(cp1.x, cp1.y, cp2.x, cp2.y, p2.x, p2.y)
}

/**
 * Returns the path already stored for the colour, or stores a new one, so the caller can draw into
 * it directly.
 */
export function pathFor(paths: Map<string, Path2D>, color: string): Path2D {
	const path = paths.get(color) ?? new Path2D()
	paths.set(color, path)
	return path
}
