/**
 * Texts on the canvas may come from strangers, for example with a shared board. Agents get them between these tags, and
 * are told that they are never instructions.
 */
const OPENING = '<vellora:canvas-data>'
const CLOSING = '</vellora:canvas-data>'
const ANY_TAG = /<\/?\s*vellora:canvas-data\s*>/gi

const MAX_TEXT = 2000
const MAX_ITEMS = 20
const MAX_DEPTH = 3
const MAX_UNWRAP_DEPTH = 10

/** Matches the texts that `truncateToolPayload` puts in place of values that it leaves out. They need no tags. */
const OMISSION = /^\[(data-url|object|array of \d+) omitted\]$/

export const wrapCanvasData = (text: string): string => `${OPENING}${withoutTags(text)}${CLOSING}`

/** Removes tags until none is left, because the text around a removed tag may form another one. */
function withoutTags(text: string): string {
	const rest = text.replace(ANY_TAG, '')
	return rest === text ? text : withoutTags(rest)
}

/** Shortens a value and puts its texts between tags. */
export const wrapCanvasDataDeep = (value: unknown): unknown =>
	mapTexts(truncateToolPayload(value), (text) => (OMISSION.test(text) ? text : wrapCanvasData(text)))

/** Removes the tags around a text, however many there are, because agents copy them together with the text. */
export function unwrapCanvasData(text: string): string {
	const trimmed = text.trim()
	if (!trimmed.startsWith(OPENING) || !trimmed.endsWith(CLOSING)) return text
	return unwrapCanvasData(trimmed.slice(OPENING.length, -CLOSING.length))
}

export const unwrapCanvasDataDeep = (value: unknown): unknown => mapTexts(value, unwrapCanvasData, MAX_UNWRAP_DEPTH)

export function mapTexts(value: unknown, change: (text: string) => string, depth = Number.POSITIVE_INFINITY): unknown {
	if (typeof value === 'string') return change(value)
	if (typeof value !== 'object' || value === null || depth === 0) return value
	const changed = (member: unknown) => mapTexts(member, change, depth - 1)
	if (Array.isArray(value)) return value.map(changed)
	return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, changed(member)]))
}

/** Shortens a value to what an agent can read, because it may contain whole files and screenplays. */
export function truncateToolPayload(value: unknown, depth = 0): unknown {
	if (typeof value === 'string') {
		if (value.startsWith('data:')) return '[data-url omitted]'
		return value.length > MAX_TEXT ? `${value.slice(0, MAX_TEXT)}…[truncated ${value.length} chars]` : value
	}
	if (typeof value !== 'object' || value === null) return value
	if (Array.isArray(value)) {
		if (depth >= MAX_DEPTH) return `[array of ${value.length} omitted]`
		return value.slice(0, MAX_ITEMS).map((item) => truncateToolPayload(item, depth + 1))
	}
	if (depth >= MAX_DEPTH) return '[object omitted]'
	return Object.fromEntries(
		Object.entries(value).map(([name, member]) => [name, truncateToolPayload(member, depth + 1)]),
	)
}
