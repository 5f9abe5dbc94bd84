/** A reference, which is a picture that the model gets along with the prompt. */
export interface Reference {
	coverFileId: string
	name: string
}

/** A reference that is added without being picked, such as a picture of a character. */
export interface ExtractedImage {
	assetUrl: string
	name: string
}

const REFERENCE_CAP = 4

/** Removes an item that is in the list. Adds one that isn't, if the list has fewer than `cap` items. */
export function toggleCapped<Item>(list: Item[], item: Item, cap: number): Item[] {
	if (list.includes(item)) return list.filter((other) => other !== item)
	return list.length >= cap ? list : [...list, item]
}

/** The position of an item in the list, from 1. 0 if the item isn't in the list. */
export const referenceOrder = <Item>(list: readonly Item[], item: Item): number => list.indexOf(item) + 1

export const capList = <Item>(list: Item[], cap: number): Item[] => (list.length > cap ? list.slice(0, cap) : list)

export function pickReferences(references: readonly Reference[], cap = REFERENCE_CAP) {
	const picked = references.slice(0, Math.max(0, cap))
	return { refFileIds: picked.map(({ coverFileId }) => coverFileId), refLabels: picked.map(({ name }) => name) }
}

/** The picked references, then the pictures of `pool` that aren't among them, no more than `cap` in all. */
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

/** Image-to-image if there are references and the model takes any, else text-to-image. */
export const imageGenMode = (references: number, cap: number | null): 'i2i' | 't2i' =>
	references > 0 && typeof cap === 'number' && cap > 0 ? 'i2i' : 't2i'
