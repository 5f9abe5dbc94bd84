const MAX_TEXT = 60
const MAX_ITEMS = 3
const MAX_DEPTH = 1

const SECRET = 'key|token|secret|password|passwd|credential|cookie|session'
/** Matches names that contain a word of `SECRET`, as "auth_token" does, or end with one, as "apiKey" does. */
const SECRET_KEY_PATTERN = new RegExp(`(^|_)(${SECRET})(_|$)|[a-z0-9](${SECRET})$`, 'i')

/** The arguments of a tool call, short enough for one line. Values whose names suggest a secret are left out. */
export function summarizeArgs(args: unknown, limit = 240): string {
	const summary = JSON.stringify(shorten(args, 0)) ?? String(args)
	return cut(summary, limit, 1)
}

const cut = (text: string, length: number, ellipsis: number): string =>
	text.length > length ? `${text.slice(0, length - ellipsis)}…` : text

function shorten(value: unknown, depth: number): unknown {
	if (typeof value === 'string') return cut(value, MAX_TEXT, 3)
	if (typeof value !== 'object' || value === null) return value
	if (Array.isArray(value))
		return depth > MAX_DEPTH ? `[${value.length}]` : value.slice(0, MAX_ITEMS).map((item) => shorten(item, depth + 1))
	if (depth > MAX_DEPTH) return '{…}'
	return Object.fromEntries(
		Object.entries(value).map(([name, member]) => [
			name,
			SECRET_KEY_PATTERN.test(name) ? '[redacted]' : shorten(member, depth + 1),
		]),
	)
}
