import type { Board } from './board'
import { byId, inOrderOf, isReordered } from './records'

/** How a list of records has changed. */
export interface ListChanges<Item> {
	/** The new and the changed records, each complete. */
	set: Item[]
	/** The ids of the removed records. */
	removed: string[]
	/** The ids of all records in their new order. `undefined` if the order hasn't changed. */
	order?: string[]
}

type Lists = Pick<Board, 'nodes' | 'edges' | 'layers'>

/** A board whose lists hold only what has changed since an earlier one. `layChanges` makes a whole board of it. */
export type BoardChanges = Omit<Board, keyof Lists> & { [List in keyof Lists]: ListChanges<Board[List][number]> }

/**
 * The changes that turn any of the earlier boards into the new one. Unchanged records must be the same objects in all
 * boards. `undefined` if two records share an id, because changes are applied by id.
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

/** Applies changes to a board. Keeps records that the sender of the changes didn't know about. */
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
			// A file written by hand may hold two records with the same id. Only the first one is replaced.
			changed.delete(item.id)
			return own ?? item
		})
	const whole = [...kept, ...changed.values()]
	return order ? inOrderOf(order, whole) : whole
}
