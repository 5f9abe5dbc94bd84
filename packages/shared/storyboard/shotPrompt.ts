import type { ParsedShot } from './shotSchema'
import { movementLabel, shotTypeLabel } from './vocabularies'

/** A further detail of a shot, such as "Action: runs". */
export interface ShotFact {
	label: string
	values: readonly string[]
}

interface Asked {
	/** The slot of the picture. */
	slot?: number
	/** The language that the model understands best. */
	language: 'zh' | 'en'
	/** Details from further fields of the shot. */
	facts: readonly ShotFact[]
}

/**
 * Joins the parts with commas. The full stop at the end of each part but the last is removed, because it would end the
 * list early.
 */
const joined = (parts: readonly (string | null | undefined)[]): string =>
	parts
		.flatMap((part) => part?.trim() || [])
		.map((part, index, { length }) => (index < length - 1 ? part.replace(/[.。]$/, '') : part))
		.join(', ')

/** The prompt for a shot's picture or film. */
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
