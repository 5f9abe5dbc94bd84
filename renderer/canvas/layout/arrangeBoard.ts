import { absoluteRects, type CanvasEdge, type CanvasNode } from '#shared'
import { applyLayout } from './applyLayout'
import { type LayoutMode, type LayoutOptions, layoutNodes } from './layoutNodes'
import { groupValues } from './lists'

/**
 * Arranges the nodes in each container. Inner containers come first, because the layout around them depends on their
 * size. Returns `undefined` if there is nothing to arrange, as when all nodes are locked.
 */
export function arrangeBoard(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	mode?: LayoutMode,
	{ onlyIds = [], ...options }: LayoutOptions = {},
): CanvasNode[] | undefined {
	const wanted = new Set(onlyIds)
	let arranged: CanvasNode[] | undefined
	for (const level of levelsOf(nodes).reverse()) {
		const ids = wanted.size > 0 ? level.filter((id) => wanted.has(id)) : level
		if (ids.length === 0) continue
		const positions = layoutNodes(arranged ?? nodes, edges, mode, { ...options, onlyIds: ids })
		if (positions.size > 0) arranged = applyLayout(arranged ?? nodes, positions)
	}
	return arranged
}

/** Ids by how deep the nodes lie in others, the outermost first. */
function levelsOf(nodes: readonly CanvasNode[]): string[][] {
	const depths = new Map<string, number>()
	for (const { node } of absoluteRects(nodes).values()) depths.set(node.id, (depths.get(node.parentId ?? '') ?? -1) + 1)
	return [...groupValues(depths, ([id, depth]) => [depth, id]).values()]
}
