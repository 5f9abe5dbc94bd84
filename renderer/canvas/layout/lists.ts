/** Lists of values by key, both in the order they were met. */
export function groupValues<Item, Key, Value>(
	items: Iterable<Item>,
	entryOf: (item: Item) => [key: Key, value: Value],
): Map<Key, Value[]> {
	const groups = new Map<Key, Value[]>()
	for (const item of items) {
		const [key, value] = entryOf(item)
		const group = groups.get(key)
		if (group) group.push(value)
		else groups.set(key, [value])
	}
	return groups
}

export const mean = <Item>(items: readonly Item[], measure: (item: Item) => number): number =>
	items.reduce((sum, item) => sum + measure(item), 0) / items.length
