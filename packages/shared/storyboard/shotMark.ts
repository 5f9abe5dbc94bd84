import { markOf } from '../generation/markOf'
import type { ShotRecord } from './scriptViews'
import { SHOT_FIELDS, type ShotField } from './shotSchema'

/** What neither its pictures nor its film go by. */
const UNSEEN: ShotField[] = ['name', 'dialogue', 'narration', 'customFields']

/** Editors leave empty texts and lists where there was nothing before. */
function filled(value: unknown): unknown {
	if (typeof value === 'string') return value.trim() || undefined
	if (typeof value !== 'object' || value === null) return value ?? undefined
	if (Array.isArray(value)) return value.length > 0 ? value : undefined
	const fields = Object.entries(value).flatMap(([name, held]) => {
		const part = filled(held)
		return part === undefined ? [] : [[name, part]]
	})
	return fields.length > 0 ? fields.sort() : undefined
}

/** A short mark of what a shot is to show, by whom and for how long: the same as long as that stays, or comes back. */
export function shotMark({ parsed, heading }: Pick<ShotRecord, 'parsed' | 'heading'>): string {
	const { reviewStatus: _, ...extras } = parsed.extras ?? {}
	const shown = SHOT_FIELDS.filter((field) => !UNSEEN.includes(field))
	return markOf({
		heading,
		shot: filled(Object.fromEntries(shown.map((field) => [field, { ...parsed, extras }[field]]))),
	})
}
