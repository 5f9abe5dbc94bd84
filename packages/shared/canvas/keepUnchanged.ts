import type { Board } from './board'

/**
 * Copies `records`, but reuses the objects of `known` that hold the same, so that views redraw only what has changed.
 * If nothing has changed, `known` itself is returned.
 */
export function keepUnchanged<T extends { id: string }>(records: readonly T[], known: readonly T[]): T[] {
	const byId = new Map(known.map((record) => [record.id, record]))
	const kept = records.map((record) => {
		const same = byId.get(record.id)
		return same && sameJson(same, record) ? same : (JSON.parse(JSON.stringify(record)) as T)
	})
	const isAllKnown = kept.length === known.length && kept.every((record, index) => record === known[index])
	return isAllKnown ? (known as T[]) : kept
}

type Lists = Pick<Board, 'nodes' | 'edges' | 'layers'>

/** Calls `keepUnchanged` for each of the three lists of a board. */
export const keepUnchangedLists = (board: Lists, known: Lists): Lists => ({
	nodes: keepUnchanged(board.nodes, known.nodes),
	edges: keepUnchanged(board.edges, known.edges),
	layers: keepUnchanged(board.layers, known.layers),
})

/** Whether two values are the same as JSON. The order of keys doesn't count, nor do keys that are `undefined`. */
export function sameJson(a: unknown, b: unknown): boolean {
	if (a === b) return true
	if (typeof a !== 'object' || typeof b !== 'object' || !a || !b || Array.isArray(a) !== Array.isArray(b)) return false
	const [left, right] = [a as Record<string, unknown>, b as Record<string, unknown>]
	let surplus = 0
	for (const key of Object.keys(left)) {
		if (left[key] === undefined) continue
		if (!Object.hasOwn(right, key) || !sameJson(left[key], right[key])) return false
		surplus++
	}
	for (const key of Object.keys(right)) if (right[key] !== undefined) surplus--
	return surplus === 0
}
