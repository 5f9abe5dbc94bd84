import type { Document } from '../store'

type Identified = { id: string }

/** What another window saved together with what changed here since both last agreed. */
export const mergeDocuments = (agreed: Document, ours: Document, theirs: Document): Document => ({
	nodes: mergeRecords(agreed.nodes, ours.nodes, theirs.nodes),
	edges: mergeRecords(agreed.edges, ours.edges, theirs.edges),
	layers: mergeRecords(agreed.layers, ours.layers, theirs.layers),
	activeLayerId: ours.activeLayerId === agreed.activeLayerId ? theirs.activeLayerId : ours.activeLayerId,
})

/**
 * `theirs` shares its unchanged records with `agreed`. Where both sides changed the same record, ours stays; what either
 * side removed is gone. The list `ours` itself comes back when it already holds all that.
 */
function mergeRecords<Item extends Identified>(agreed: Item[], ours: Item[], theirs: Item[]): Item[] {
	if (ours === agreed) return theirs
	const [agreedById, oursById, theirsById] = [byId(agreed), byId(ours), byId(theirs)]
	const kept = theirs.flatMap((item) => {
		const old = agreedById.get(item.id)
		const own = oursById.get(item.id)
		if (!own) return old ? [] : [item]
		return [own === old ? item : own]
	})
	const added = ours.filter((item) => !agreedById.has(item.id) && !theirsById.has(item.id))
	const merged = [...kept, ...added]
	return merged.length === ours.length && merged.every((item, index) => item === ours[index]) ? ours : merged
}

const byId = <Item extends Identified>(items: readonly Item[]): Map<string, Item> =>
	new Map(items.map((item) => [item.id, item]))
