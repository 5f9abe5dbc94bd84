/** A picture that the next one is made after. */
export interface Reference {
	coverFileId: string
	name: string
}

/** A picture that goes along by itself. */
export interface ExtractedImage {
	assetUrl: string
	name: string
}

const REFERENCE_CAP = 4

/** Takes an item out, or in while there is room. */
export function toggleCapped<Item>(list: Item[], item: Item, cap: number): Item[] {
	if (list.includes(item)) return list.filter((other) => other !== item)
	return list.length >= cap ? list : [...list, item]
}

/** Counts from 1; 0 for what was not picked. */
export const referenceOrder = <Item>(list: readonly Item[], item: Item): number => list.indexOf(item) + 1

export const capList = <Item>(list: Item[], cap: number): Item[] => (list.length > cap ? list.slice(0, cap) : list)

export function pickReferences(references: readonly Reference[], cap = REFERENCE_CAP) {
	const picked = references.slice(0, Math.max(0, cap))
	return { refFileIds: picked.map(({ coverFileId }) => coverFileId), refLabels: picked.map(({ name }) => name) }
}

/** What was picked comes before the cast and what the screenplay brought along. */
export function mergeReferencePool(
	references: readonly Reference[],
	pool: readonly ExtractedImage[],
	cap = REFERENCE_CAP,
): Reference[] {
	const urls = new Set(references.map(({ coverFileId }) => coverFileId))
	const added = pool.filter(({ assetUrl }) => !urls.has(assetUrl) && urls.add(assetUrl))
	return [...references, ...added.map(({ assetUrl, name }) => ({ coverFileId: assetUrl, name }))].slice(
		0,
		Math.max(0, cap),
	)
}

/** A model that takes no pictures makes one from the words alone. */
export const imageGenMode = (references: number, cap: number | null): 'i2i' | 't2i' =>
	references > 0 && typeof cap === 'number' && cap > 0 ? 'i2i' : 't2i'
