import type { ParsedShot } from '#shared'

export const BLANK_SHOT: ParsedShot = {
	characters: [],
	desc: '',
	durationSec: 5,
	lens: null,
	movement: 'static',
	shotType: 'ms',
	dialogue: [],
	narration: [],
	props: [],
}

export const removeAtIndex = <Item>(list: readonly Item[], index: number): Item[] =>
	list.filter((_, other) => other !== index)

/** Beyond either end there is no place: the list stays as it is. */
export function moveByOffset<Item>(list: Item[], index: number, offset: number): Item[] {
	const to = index + offset
	return to in list && index in list ? removeAtIndex(list, index).toSpliced(to, 0, list[index]!) : list
}

export const insertBlankShotAfter = (shots: readonly ParsedShot[], index: number): ParsedShot[] =>
	shots.toSpliced(index + 1, 0, structuredClone(BLANK_SHOT))
