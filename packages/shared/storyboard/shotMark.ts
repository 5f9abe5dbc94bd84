import { hashRequest } from '../generation/hashRequest'
import type { ShotRecord } from './scriptViews'
import { SHOT_FIELDS, type ShotField } from './shotSchema'

/** The fields that change neither the pictures nor the film of a shot. */
const UNSEEN: ShotField[] = ['name', 'dialogue', 'narration', 'customFields']

/** Removes empty texts and lists, because editors leave them in fields that had no value before. */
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

/** A hash of what a shot's pictures and film have to show. If a change is undone, the hash is the same again. */
export function shotMark({ parsed, heading }: Pick<ShotRecord, 'parsed' | 'heading'>): string {
	const { reviewStatus: _, ...extras } = parsed.extras ?? {}
	const shown = SHOT_FIELDS.filter((field) => !UNSEEN.includes(field))
	return hashRequest({
		heading,
		shot: filled(Object.fromEntries(shown.map((field) => [field, { ...parsed, extras }[field]]))),
	})
}
