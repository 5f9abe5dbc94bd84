import type { Board } from './board'
import { byId, inOrderOf, isReordered } from './records'

type Content = Pick<Board, 'nodes' | 'edges' | 'layers' | 'activeLayerId'>

/**
 * What two sides made of the board they last agreed on, together. Unchanged records of all three are the same objects.
 * Where both sides changed the same record, ours stays; what either side removed is gone.
 */
export const mergeBoards = <Merged extends Content>(agreed: Content, ours: Merged, theirs: Merged): Merged => ({
	...theirs,
	nodes: mergeRecords(agreed.nodes, ours.nodes, theirs.nodes),
	edges: mergeRecords(agreed.edges, ours.edges, theirs.edges),
	layers: mergeRecords(agreed.layers, ours.layers, theirs.layers),
	activeLayerId: ours.activeLayerId === agreed.activeLayerId ? theirs.activeLayerId : ours.activeLayerId,
})

/**
 * The list `ours` itself comes back when it already holds everything. Its order counts when someone has changed that here:
 * what theirs has more then comes last, as else does what ours has more.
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
