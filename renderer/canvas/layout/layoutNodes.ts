import type { CanvasEdge, CanvasNode, Layer, Point } from '#shared'
import { circularLayout } from './circularLayout'
import { gridLayout } from './gridLayout'
import { treeLayout } from './treeLayout'

export type LayoutMode = 'tree' | 'circular' | 'grid'

export interface LayoutGaps {
	horizontalGap?: number
	verticalGap?: number
}

export interface LayoutOptions extends LayoutGaps {
	/** Only these nodes are laid out. An empty list stands for all nodes. */
	onlyIds?: readonly string[]
	includeLocked?: boolean
	/** Nodes on a locked layer count as locked. */
	layers?: readonly Layer[]
}

/** The new places of nodes, each in the coordinates of its container. A node that isn't listed stays where it is. */
export type Positions = Map<string, Point>

/** Takes the place of a container's id for nodes that lie on the canvas itself. No node has this id. */
export const LAYOUT_ROOT_KEY = ''

const ANCESTOR_STEPS = 256

export function isInCollapsedGroup(node: CanvasNode, nodesById: ReadonlyMap<string, CanvasNode>): boolean {
	let ancestor = nodesById.get(node.parentId ?? '')
	for (let step = 0; ancestor && step < ANCESTOR_STEPS; step++) {
		if (ancestor.collapsed) return true
		ancestor = nodesById.get(ancestor.parentId ?? '')
	}
	return false
}

/** Arranges the nodes of each container among themselves, and those on the canvas likewise. */
export function layoutNodes(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	mode?: LayoutMode,
	{ onlyIds = [], includeLocked = false, layers = [], ...gaps }: LayoutOptions = {},
): Positions {
	const lockedLayers = new Set(layers.flatMap(({ id, locked }) => (locked ? id : [])))
	const byId = new Map(nodes.map((node) => [node.id, node]))
	const wanted = new Set(onlyIds)
	const buckets = new Map<string, { nodes: CanvasNode[]; edges: CanvasEdge[] }>()
	const bucketOf = new Map<string, string>()
	for (const node of nodes) {
		if (wanted.size > 0 && !wanted.has(node.id)) continue
		const isLocked = node.locked || lockedLayers.has(node.layerId)
		if ((isLocked && !includeLocked) || isInCollapsedGroup(node, byId)) continue
		const key = node.parentId && byId.has(node.parentId) ? node.parentId : LAYOUT_ROOT_KEY
		bucketOf.set(node.id, key)
		const bucket = buckets.get(key)
		if (bucket) bucket.nodes.push(node)
		else buckets.set(key, { nodes: [node], edges: [] })
	}
	for (const edge of edges) {
		const key = bucketOf.get(edge.sourceId)
		if (key !== undefined && key === bucketOf.get(edge.targetId)) buckets.get(key)?.edges.push(edge)
	}

	const arrange = (bucket: { nodes: CanvasNode[]; edges: CanvasEdge[] }): Positions => {
		if (mode === 'tree') return treeLayout(bucket.nodes, bucket.edges, gaps)
		if (mode === 'circular') return circularLayout(bucket.nodes, bucket.edges)
		return gridLayout(bucket.nodes, gaps)
	}
	return new Map([...buckets.values()].flatMap((bucket) => [...arrange(bucket)]))
}
