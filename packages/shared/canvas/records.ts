/** The records in the order of the ids; those of other ids come last. */
export function inOrderOf<Item extends { id: string }>(ids: readonly string[], items: readonly Item[]): Item[] {
	const position = new Map(ids.map((id, index) => [id, index]))
	const placeOf = ({ id }: Item) => position.get(id) ?? ids.length
	return items.toSorted((a, b) => placeOf(a) - placeOf(b))
}

/** Anything but records that are gone and new ones at the end. */
export function isReordered(before: readonly { id: string }[], now: readonly { id: string }[]): boolean {
	const position = new Map(before.map(({ id }, index) => [id, index]))
	const places = now.map(({ id }) => position.get(id) ?? before.length)
	return places.some((place, index) => index > 0 && place < places[index - 1]!)
}

/** Of several with one id the last. */
export const byId = <Item extends { id: string }>(items: readonly Item[]): Map<string, Item> =>
	new Map(items.map((item) => [item.id, item]))
