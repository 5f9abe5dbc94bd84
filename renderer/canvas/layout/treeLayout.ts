import { boundsOf, type CanvasEdge, type CanvasNode, type Point, portAnchor, type Rect } from '#shared'
import { type Component, componentsOf } from './components'
import type { LayoutGaps, Positions } from './layoutNodes'
import { groupValues, mean } from './lists'
import { ranksOf } from './ranks'

const ORDERING_SWEEPS = 4
/** Keys this close count as equal, in pixels. */
const SAME_KEY_PX = 1
const DEFAULT_HEIGHT = 100
/** More of the same stand in rows: nobody can look at a column of thirty variants. */
const MOST_IN_COLUMN = 6

/**
 * Columns from left to right along the edges, nodes near what leads to them, many of the same in rows. Connected parts
 * stand one below the other in their old order, and so do all loose nodes together, in rows. The whole keeps its old
 * centre.
 */
export function treeLayout(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	{ horizontalGap = 120, verticalGap = 140 }: LayoutGaps = {},
): Positions {
	const positions: Positions = new Map()
	const oldBox = boundsOf(nodes.map((node) => boxOf(node, node)))
	if (!oldBox) return positions
	const isLoose = ({ nodes }: Component) => nodes.length === 1
	const components = componentsOf(nodes, edges)
	const loose = components.filter(isLoose).flatMap((component) => component.nodes)
	const parts = components
		.filter((component) => !isLoose(component))
		.map((component) => ({ nodes: component.nodes, place: (at: Place) => placeComponent(component, positions, at) }))
	if (loose.length > 0) parts.push({ nodes: loose, place: (at) => placeRows(loose, positions, at) })
	const oldY = (part: { nodes: CanvasNode[] }) => mean(part.nodes, (node) => node.y)
	let top = oldBox.y
	for (const part of parts.toSorted((a, b) => oldY(a) - oldY(b))) {
		top = part.place({ top, horizontalGap, verticalGap }) + 1.2 * verticalGap
	}

	const newBox = boundsOf(nodes.map((node) => boxOf(node, positions.get(node.id)!)))!
	const [oldCentre, newCentre] = [portAnchor(oldBox), portAnchor(newBox)]
	const [shiftX, shiftY] = [oldCentre.x - newCentre.x, oldCentre.y - newCentre.y]
	for (const [id, { x, y }] of positions) {
		positions.set(id, { x: Math.round(x + shiftX), y: Math.round(y + shiftY) })
	}
	return positions
}

interface Place extends Required<LayoutGaps> {
	top: number
}

/** As many rows as columns, in the order that the nodes had. */
function rowsOf(nodes: readonly CanvasNode[]): CanvasNode[][] {
	const byHeight = nodes.toSorted((a, b) => a.y - b.y)
	const count = Math.ceil(Math.sqrt(nodes.length))
	const rows = Array.from({ length: Math.ceil(nodes.length / count) }, (_, row) => row * count)
	return rows.map((first) => byHeight.slice(first, first + count).sort((a, b) => a.x - b.x))
}

const heightOf = (row: readonly CanvasNode[]): number => Math.max(...row.map(({ height = DEFAULT_HEIGHT }) => height))

/** Places nodes beside each other and answers where the next one would go. */
function placeRow(row: readonly CanvasNode[], positions: Positions, { x, y }: Point, horizontalGap: number): number {
	let next = x
	for (const { id, width = 0 } of row) {
		positions.set(id, { x: next, y })
		next += width + horizontalGap
	}
	return next
}

/** Places nodes in rows and answers how far down they reach, as below. */
function placeRows(nodes: CanvasNode[], positions: Positions, { top, horizontalGap, verticalGap }: Place): number {
	const x = Math.min(...nodes.map((node) => node.x))
	let y = top
	for (const row of rowsOf(nodes)) {
		placeRow(row, positions, { x, y }, horizontalGap)
		y += heightOf(row) + verticalGap
	}
	return y
}

/** Each node of a column has a row of its own, unless there are many that are wired to the same ones. */
function rowsOfColumn(column: CanvasNode[], { predecessors, successors }: Component): CanvasNode[][] {
	const idsOf = (nodes: readonly CanvasNode[] = []) => nodes.map(({ id }) => id).toSorted()
	const placeOf = ({ id }: CanvasNode) => JSON.stringify([idsOf(predecessors.get(id)), idsOf(successors.get(id))])
	const alike = groupValues(column, (node) => [placeOf(node), node])
	return column.flatMap((node) => {
		const same = alike.get(placeOf(node))!
		if (same.length <= MOST_IN_COLUMN) return [[node]]
		return same[0] === node ? rowsOf(same) : []
	})
}

/** Places one connected part below `top` and answers how far down it reaches, the last gap included. */
function placeComponent(
	component: Component,
	positions: Positions,
	{ top, horizontalGap, verticalGap }: Place,
): number {
	const { nodes, predecessors, successors } = component
	const columns = orderedColumns(nodes, predecessors)
	const placedY = (node: CanvasNode) => positions.get(node.id)?.y
	let lowest = top

	const place = () => {
		let x = nodes.reduce((least, node) => Math.min(least, node.x), Infinity)
		for (const column of columns) {
			let cursor = top
			let next = x + horizontalGap
			for (const row of rowsOfColumn(column, component)) {
				const [first] = row
				const placed = (predecessors.get(first!.id) ?? []).filter((one) => positions.has(one.id))
				const wanted = placed.length > 0 ? mean(placed, (one) => placedY(one)!) : first!.y
				const y = Math.max(cursor, wanted)
				next = Math.max(next, placeRow(row, positions, { x, y }, horizontalGap))
				cursor = y + heightOf(row) + verticalGap
			}
			lowest = Math.max(lowest, cursor)
			x = next
		}
	}

	place()
	for (let sweep = 0; sweep < ORDERING_SWEEPS; sweep++) {
		let changed = false
		// The outer columns keep their order: the inner ones turn towards what follows them.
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

/** One column for each rank, some perhaps empty; nodes stand in the order of what leads to them. */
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
