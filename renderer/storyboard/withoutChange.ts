import { definedOnly, mapValues, type ParsedShot } from '#shared'

export const isAlike = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

/** Undoes one change in `now`. `from` is the value after that change, `to` the value before it. Later changes stay. */
export function withoutChange(now: unknown, from: unknown, to: unknown): unknown {
	if (isAlike(now, from)) return to
	if (Array.isArray(now)) return listWithoutChange(now, listOf(from), listOf(to))
	if (!isRecord(now) || !isRecord(from) || !isRecord(to)) return now
	return definedOnly(mapValues({ ...to, ...now }, (_, name) => withoutChange(now[name], from[name], to[name])))
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
	typeof value === 'object' && value !== null && !Array.isArray(value)

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** What tells the items of a list apart: the number of a shot, or the whole content of any other item. */
const nameOf = (item: unknown): unknown =>
	isRecord(item) ? ((item as Partial<ParsedShot>).number ?? JSON.stringify(item)) : item

function listWithoutChange(now: unknown[], from: unknown[], to: unknown[]): unknown[] {
	const [made, former] = [from, to].map((items) => new Map(items.map((item) => [nameOf(item), item])))
	const list = now.flatMap((item) => {
		const name = nameOf(item)
		if (former!.has(name)) return [withoutChange(item, made!.get(name), former!.get(name))]
		return made!.has(name) && isAlike(item, made!.get(name)) ? [] : [item]
	})
	for (const [index, item] of to.entries()) {
		const names = list.map(nameOf)
		if (made!.has(nameOf(item)) || names.includes(nameOf(item))) continue
		// A deleted item comes back behind the nearest of the items before it that is still there.
		const before = to.slice(0, index).findLast((other) => names.includes(nameOf(other)))
		list.splice(before === undefined ? 0 : names.indexOf(nameOf(before)) + 1, 0, item)
	}
	return list
}
