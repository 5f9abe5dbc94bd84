/** Does the task for all, a few at a time; the results come in the order of the entries. */
export async function inGroups<Entry, Result>(
	entries: Entry[],
	size: number,
	task: (entry: Entry, index: number) => Promise<Result>,
): Promise<Result[]> {
	const results: Result[] = []
	for (let start = 0; start < entries.length; start += size) {
		const group = entries.slice(start, start + size)
		results.push(...(await Promise.all(group.map((entry, index) => task(entry, start + index)))))
	}
	return results
}
