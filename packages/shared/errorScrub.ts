export interface ErrorReport {
	message?: unknown
	stack?: unknown
	tags?: Record<string, unknown>
}

export interface ScrubbedReport {
	/** `null` if the message isn't a text, or holds something like a key. The report must be dropped then. */
	message: string | null
	stack: string | null
	tags: Record<string, string>
}

const SECRET = /\b(?:sk-[A-Za-z0-9_-]{8,}|Bearer\s+[A-Za-z0-9._~+/=-]{8,})/
const PATH = /(?<=^|[\s"'([=])(?:(?:\/[\p{L}\p{N}_.-]+)+|[A-Za-z]:[^\s"']+|file:\/\/[^\s"']+)/gu
const LONG_STRING = /(["'`])[\s\S]{200,}\1/g
// The look-behind keeps long unbroken texts (base64, hex) from being scanned once for every character.
const EMAIL = /(?<![\w.+-])[\w.+-]+@[\w-]+\.[\w.]+/g
const IPV4 = /\b\d{1,3}(?:\.\d{1,3}){3}\b/g

const MESSAGE_LIMIT = 2048
const STACK_LIMIT = 8192

function scrub(value: unknown, limit: number): string | null {
	if (typeof value !== 'string' || SECRET.test(value)) return null
	const text = value
		.replace(PATH, '~')
		.replace(LONG_STRING, '[redacted-long-string]')
		.replace(EMAIL, '[redacted-email]')
		.replace(IPV4, '[redacted-ip]')
	return text.length > limit ? `${text.slice(0, limit)}…[truncated]` : text
}

/**
 * Hides paths, e-mail and IPv4 addresses, and long quotations. `null` if the value isn't a text, or holds something
 * like a key.
 */
export const scrubErrorText = (value: unknown): string | null => scrub(value, MESSAGE_LIMIT)
export const scrubStack = (value: unknown): string | null => scrub(value, STACK_LIMIT)

export function scrubErrorEvent(report: ErrorReport): ScrubbedReport {
	const tags: Record<string, string> = {}
	for (const [name, value] of Object.entries(report.tags ?? {})) {
		const text = scrubErrorText(value)
		if (text !== null) tags[name] = text
	}
	return { message: scrubErrorText(report.message ?? ''), stack: scrubStack(report.stack ?? ''), tags }
}
