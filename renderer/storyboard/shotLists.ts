import { blankShot, type ParsedShot } from '#shared'

export const removeAtIndex = <Item>(list: readonly Item[], index: number): Item[] =>
	list.filter((_, other) => other !== index)

/** Moves an item by `offset`. The list stays as it is if that would lead beyond its ends. */
export function moveByOffset<Item>(list: Item[], index: number, offset: number): Item[] {
	const to = index + offset
	return to in list && index in list ? removeAtIndex(list, index).toSpliced(to, 0, list[index]!) : list
}

export const insertBlankShotAfter = (shots: readonly ParsedShot[], index: number): ParsedShot[] =>
	shots.toSpliced(index + 1, 0, blankShot())
