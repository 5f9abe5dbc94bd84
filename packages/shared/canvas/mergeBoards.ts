import type { Board } from './board'
import { byId, inOrderOf, isReordered } from './records'

type Content = Pick<Board, 'nodes' | 'edges' | 'layers' | 'activeLayerId'>

/**
 * Merges two versions of a board that both came from `agreed`. Unchanged records must be the same objects in all three.
 * If both sides have changed a record, `ours` wins. Records that either side has removed are removed.
 */
export const mergeBoards = <Merged extends Content>(agreed: Content, ours: Merged, theirs: Merged): Merged => ({
	...theirs,
	nodes: mergeRecords(agreed.nodes, ours.nodes, theirs.nodes),
	edges: mergeRecords(agreed.edges, ours.edges, theirs.edges),
	layers: mergeRecords(agreed.layers, ours.layers, theirs.layers),
	activeLayerId: ours.activeLayerId === agreed.activeLayerId ? theirs.activeLayerId : ours.activeLayerId,
})

/**
 * Merges one list. If our side has changed the order, the result has the order of `ours`, else that of `theirs`.
 * Records that are missing in that list come last. If the result equals `ours`, that list itself is returned.
 */
function mergeRecords<Item extends { id: string }>(agreed: Item[], ours: Item[], theirs: Item[]): Item[] {
	if (ours === agreed) return theirs
	const [agreedById, oursById, theirsById] = [byId(agreed), byId(ours), byId(theirs)]
	const kept = theirs.flatMap((item) => {
		const old = agreedById.get(item.id)
		const own = oursById.get(item.id)
		if (!own) return old ? [] : [item]
		return [own === old ? item : own]
	})
	const added = ours.filter((item) => !agreedById.has(item.id) && !theirsById.has(item.id))
	const whole = [...kept, ...added]
	const merged = isReordered(agreed, ours) ? inOrderOf([...oursById.keys()], whole) : whole
	return merged.length === ours.length && merged.every((item, index) => item === ours[index]) ? ours : merged
}
