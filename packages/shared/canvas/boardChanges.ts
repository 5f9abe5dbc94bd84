import type { Board } from './board'
import { byId, inOrderOf, isReordered } from './records'

/** What has become of a list of records. */
export interface ListChanges<Item> {
	/** New and changed records, each whole. */
	set: Item[]
	/** The ids of those that are gone. */
	removed: string[]
	/** The ids of all, when they no longer stand in the order that they had. */
	order?: string[]
}

type Lists = Pick<Board, 'nodes' | 'edges' | 'layers'>

/** A board, told as what has to be laid over an earlier one. */
export type BoardChanges = Omit<Board, keyof Lists> & { [List in keyof Lists]: ListChanges<Board[List][number]> }

/**
 * Laid over any of the earlier boards, these changes make it the new one. A record that hasn't changed is the same object
 * in all. Nothing when two records share an id, as that can't be told this way.
 */
export function changesSince(earlier: Lists[], now: Board): BoardChanges | undefined {
	const nodes = listChanges(earlier, now, (board) => board.nodes)
	const edges = listChanges(earlier, now, (board) => board.edges)
	const layers = listChanges(earlier, now, (board) => board.layers)
	return nodes && edges && layers && { ...now, nodes, edges, layers }
}

function listChanges<Item extends { id: string }>(
	earlier: Lists[],
	now: Lists,
	listOf: (board: Lists) => Item[],
): ListChanges<Item> | undefined {
	const list = listOf(now)
	const others = [...new Set(earlier.map(listOf))].filter((other) => other !== list)
	const known = others.map(byId)
	const kept = byId(list)
	if (kept.size < list.length || known.some(({ size }, index) => size < others[index]!.length)) return undefined
	return {
		set: list.filter((item) => known.some((items) => items.get(item.id) !== item)),
		removed: known.flatMap((items) => [...items.keys()].filter((id) => !kept.has(id))),
		order: others.some((other) => isReordered(other, list)) ? [...kept.keys()] : undefined,
	}
}

/** What the board has more than the sender of the changes knew stays. */
export const layChanges = ({ nodes, edges, layers }: Lists, changes: BoardChanges): Board => ({
	...changes,
	nodes: layOver(nodes, changes.nodes),
	edges: layOver(edges, changes.edges),
	layers: layOver(layers, changes.layers),
})

function layOver<Item extends { id: string }>(items: Item[], { set, removed, order }: ListChanges<Item>): Item[] {
	const changed = byId(set)
	const gone = new Set(removed)
	const kept = items
		.filter(({ id }) => !gone.has(id))
		.map((item) => {
			const own = changed.get(item.id)
			// A file written by hand may hold two records of one id: the second is another one.
			changed.delete(item.id)
			return own ?? item
		})
	const whole = [...kept, ...changed.values()]
	return order ? inOrderOf(order, whole) : whole
}
