/** Sorts records in the order of `ids`. Records with other ids come last. */
export function inOrderOf<Item extends { id: string }>(ids: readonly string[], items: readonly Item[]): Item[] {
	const position = new Map(ids.map((id, index) => [id, index]))
	const placeOf = ({ id }: Item) => position.get(id) ?? ids.length
	return items.toSorted((a, b) => placeOf(a) - placeOf(b))
}

/** Whether the order has changed. Removed records and new ones at the end don't count. */
export function isReordered(before: readonly { id: string }[], now: readonly { id: string }[]): boolean {
	const position = new Map(before.map(({ id }, index) => [id, index]))
	const places = now.map(({ id }) => position.get(id) ?? before.length)
	return places.some((place, index) => index > 0 && place < places[index - 1]!)
}

/** The records by id. If several have the same id, the last one counts. */
export const byId = <Item extends { id: string }>(items: readonly Item[]): Map<string, Item> =>
	new Map(items.map((item) => [item.id, item]))
