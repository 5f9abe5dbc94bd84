import { boundsOf, type CanvasEdge, type CanvasNode, type Point, portAnchor, type Rect } from '#shared'
import { type Component, componentsOf } from './components'
import type { LayoutGaps, Positions } from './layoutNodes'
import { mean } from './lists'
import { ranksOf } from './ranks'

const ORDERING_SWEEPS = 4
/** If the keys of two nodes differ by no more than this, `sortByKey` sorts the nodes by their old places. */
const SAME_KEY_PX = 1
const DEFAULT_HEIGHT = 100

/**
 * Arranges the nodes in columns that follow the edges from left to right. Connected parts lie below one another in
 * their old order, each node lies near its predecessors, and the whole keeps its old centre.
 */
export function treeLayout(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	{ horizontalGap = 120, verticalGap = 140 }: LayoutGaps = {},
): Positions {
	const positions: Positions = new Map()
	const oldBox = boundsOf(nodes.map((node) => boxOf(node, node)))
	if (!oldBox) return positions
	const oldY = (component: Component) => mean(component.nodes, (node) => node.y)
	let top = oldBox.y
	for (const component of componentsOf(nodes, edges).toSorted((a, b) => oldY(a) - oldY(b))) {
		top = placeComponent(component, positions, { top, horizontalGap, verticalGap }) + 1.2 * verticalGap
	}

	const newBox = boundsOf(nodes.map((node) => boxOf(node, positions.get(node.id)!)))!
	const [oldCentre, newCentre] = [portAnchor(oldBox), portAnchor(newBox)]
	const [shiftX, shiftY] = [oldCentre.x - newCentre.x, oldCentre.y - newCentre.y]
	for (const [id, { x, y }] of positions) {
		positions.set(id, { x: Math.round(x + shiftX), y: Math.round(y + shiftY) })
	}
	return positions
}

/** Places one connected part below `top` and answers how far down it reaches, the last gap included. */
function placeComponent(
	{ nodes, predecessors, successors }: Component,
	positions: Positions,
	{ top, horizontalGap, verticalGap }: Required<LayoutGaps> & { top: number },
): number {
	const columns = orderedColumns(nodes, predecessors)
	const placedY = (node: CanvasNode) => positions.get(node.id)?.y
	let lowest = top

	const place = () => {
		let x = nodes.reduce((least, node) => Math.min(least, node.x), Infinity)
		for (const column of columns) {
			let cursor = top
			for (const node of column) {
				const placed = (predecessors.get(node.id) ?? []).filter((one) => positions.has(one.id))
				const wanted = placed.length > 0 ? mean(placed, (one) => placedY(one)!) : node.y
				const y = Math.max(cursor, wanted)
				positions.set(node.id, { x, y })
				cursor = y + (node.height ?? DEFAULT_HEIGHT) + verticalGap
			}
			lowest = Math.max(lowest, cursor)
			x += column.reduce((widest, node) => Math.max(widest, node.width ?? 0), 0) + horizontalGap
		}
	}

	place()
	for (let sweep = 0; sweep < ORDERING_SWEEPS; sweep++) {
		let changed = false
		// Sorts each inner column by the nodes that its edges lead to. The first and the last column keep their order.
		for (let index = columns.length - 2; index >= 1; index--) {
			const column = columns[index]!
			const ordered = sortByKey(column, (node) => {
				const next = successors.get(node.id)
				return next ? mean(next, (one) => placedY(one)!) : placedY(node)!
			})
			changed ||= ordered.some((node, place) => node !== column[place])
			columns[index] = ordered
		}
		if (!changed) break
		place()
	}
	return lowest
}

/**
 * One column for each rank; some may be empty. The nodes of a column are sorted by the places of their predecessors.
 */
function orderedColumns(nodes: CanvasNode[], predecessors: Component['predecessors']): CanvasNode[][] {
	const ranks = ranksOf(nodes, predecessors)
	const columns: CanvasNode[][] = []
	for (const node of nodes) {
		const rank = ranks.get(node.id)!
		while (columns.length <= rank) columns.push([])
		columns[rank]!.push(node)
	}
	return columns.map((column, rank) => {
		if (rank === 0) return column.toSorted((a, b) => a.y - b.y)
		return sortByKey(column, (node) => {
			const before = predecessors.get(node.id)
			return before ? mean(before, (one) => (ranks.get(one.id)! < rank ? one.y : node.y)) : node.y
		})
	})
}

function sortByKey(column: CanvasNode[], keyOf: (node: CanvasNode) => number): CanvasNode[] {
	const keys = new Map(column.map((node) => [node, keyOf(node)]))
	return column.toSorted((a, b) => {
		const difference = keys.get(a)! - keys.get(b)!
		return Math.abs(difference) > SAME_KEY_PX ? difference : a.y - b.y
	})
}

const boxOf = ({ width = 0, height = 0 }: CanvasNode, { x, y }: Point): Rect => ({ x, y, width, height })
