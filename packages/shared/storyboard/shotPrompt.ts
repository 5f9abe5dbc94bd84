import type { ParsedShot } from './shotSchema'
import { movementLabel, shotTypeLabel } from './vocabularies'

/** Something that a shot says besides: "Action: runs". */
export interface ShotFact {
	label: string
	values: readonly string[]
}

interface Asked {
	/** Of the picture. */
	slot?: number
	/** In which language the model reads best. */
	language: 'zh' | 'en'
	/** What the screenplay's own fields say. */
	facts: readonly ShotFact[]
}

/** A full stop would end the list within. */
const joined = (parts: readonly (string | null | undefined)[]): string =>
	parts
		.flatMap((part) => part?.trim() || [])
		.map((part, index, { length }) => (index < length - 1 ? part.replace(/[.。]$/, '') : part))
		.join(', ')

/** The words for a shot's picture or film, wherever it is ordered. */
export function shotPrompt(shot: ParsedShot, makes: 'image' | 'video', { slot = 0, language, facts }: Asked): string {
	const { desc, genPrompts, promptEn, promptZh, promptTags, lens, shotType, movement } = shot
	const whole = makes === 'video' ? genPrompts?.video : genPrompts?.image?.[slot]
	if (whole?.trim()) return whole.trim()
	const { shot: framing = [], light = [], style = [], motion = [] } = promptTags ?? {}
	return joined([
		(language === 'zh' ? promptZh : promptEn)?.trim() || desc,
		shotTypeLabel(shotType),
		lens,
		makes === 'video' ? movementLabel(movement) : undefined,
		...facts.map(({ label, values }) => `${label}: ${values.join(', ')}`),
		...framing,
		...light,
		...style,
		...(makes === 'video' ? motion : []),
	])
}
