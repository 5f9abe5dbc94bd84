import { STORY_COLORS } from './colors'
import type { ParsedScript } from './script'

export interface CharacterEntry {
	name: string
	/** Any CSS colour. */
	color: string
	/** How often the character speaks or narrates. */
	lines: number
	firstId: string
}

export const CHARACTER_PALETTE = (['accent', 'cyan', 'violet', 'lime', 'pink', 'gold'] as const).map(
	(name) => STORY_COLORS[name],
)

/** A colour that depends only on the name. */
export function characterColor(name: string): string {
	const trimmed = name.trim()
	if (!trimmed) return STORY_COLORS['fg-0']
	let hash = 0
	for (let index = 0; index < trimmed.length; index++) hash = (hash * 31 + trimmed.charCodeAt(index)) % 0x7fffffff
	return CHARACTER_PALETTE[hash % CHARACTER_PALETTE.length]!
}

/** The colour for the nth character. Neighbouring colours differ clearly, however many characters there are. */
export const indexHue = (index: number): string => `hsl(${Math.round((((index * 137.508) % 360) + 360) % 360)} 68% 62%)`

/** The name without a note in Chinese brackets after it, such as "（画外音）" for an off-screen voice. */
export const baseCharacterName = (name: string): string =>
	name.trim().replace(/(?<!\s)\s*（[^（）]*）$/, '') || name.trim()

const HEARD =
	"V\\.? ?O\\.?|O\\.? ?[SC]\\.?|CONT['’]?D?\\.?|CONTINU(?:ED|ING)|PRE-?LAP|FILTERED|VOICE ?-?OVER|OFF ?-?SCREEN|ON (?:THE )?PHONE"
const HEARD_IN_CHINESE = '画外音?|旁白|内心(?:独白|OS)?|独白|心声|电话中?|续'
// The lookahead lets each note match in one way only. Otherwise a row of 40 notes would take hours.
const VOICE_NOTE = new RegExp(
	`(?<!\\s)(?:\\s*[（(](?=(?:${HEARD})(?![A-Z])|${HEARD_IN_CHINESE})[^()（）]*[)）])+$`,
	'i',
)

/**
 * Removes notes that only say how a character is heard, as in "MARA (V.O.)" and "林晚（画外音）". The note in
 * "林晚（少年）" stays, because the young character may look different.
 */
export const withoutVoiceNote = (name: string): string => name.trim().replace(VOICE_NOTE, '') || name.trim()

/** The key of a character. "MARA", "Mara" and "MARA (V.O.)" have the same one. */
export const personKey = (name: string): string => withoutVoiceNote(name).replace(/\s+/g, ' ').toLowerCase()

const isInCapitals = (name: string): boolean => name === name.toUpperCase() && name !== name.toLowerCase()

/** The first spelling that isn't all in capitals. If there is none, the first of all. */
export const spelledBest = (names: readonly string[]): string => names.find((name) => !isInCapitals(name)) ?? names[0]!

/** The names of the characters, each character only once. */
export function peopleIn(names: readonly string[]): string[] {
	const forms = new Map<string, string[]>()
	for (const name of new Set(names)) forms.set(personKey(name), [...(forms.get(personKey(name)) ?? []), name])
	return [...forms.values()].map((names) => (names.length > 1 ? spelledBest(names.map(withoutVoiceNote)) : names[0]!))
}

/** Names with the same key share a colour and a number of lines. "林晚（少年）", the young 林晚, has the key of 林晚. */
const colorKey = (name: string): string => personKey(baseCharacterName(name))

export function buildCharacterList(script: ParsedScript | null | undefined): CharacterEntry[] {
	if (!script) return []
	const lines = new Map<string, number>()
	for (const { kind, character } of script.scenes.flatMap(({ beats }) => beats)) {
		const name = colorKey(character ?? '')
		if (name && (kind === 'dialogue' || kind === 'narration')) lines.set(name, (lines.get(name) ?? 0) + 1)
	}
	const names =
		script.characters?.map(({ name }) => name) ?? script.scenes.flatMap(({ characters }) => characters ?? [])
	return [...new Set(names)].map((name, index) => ({
		name,
		color: characterColor(name),
		lines: lines.get(colorKey(name)) ?? 0,
		firstId: `char-${index}`,
	}))
}

/** Gives each character the colour that the user has chosen, or else a colour of its own. */
export function withCharacterColors(
	characters: CharacterEntry[],
	chosen: Readonly<Record<string, string | undefined>>,
): CharacterEntry[] {
	const colors = new Map<string, string>()
	const chosenByKey = new Map(Object.entries(chosen).map(([name, color]) => [colorKey(name), color]))
	return characters.map((character) => {
		const key = colorKey(character.name)
		const own = chosen[baseCharacterName(character.name)] ?? chosenByKey.get(key)
		const color = colors.get(key) ?? own ?? indexHue(colors.size)
		colors.set(key, color)
		return { ...character, color }
	})
}
