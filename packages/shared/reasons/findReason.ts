import { REASONS, type Reason, type ReasonName } from './reasons'
import { API_NAMES, API_PARTS } from './vendorReasons'

interface FoundReason extends Reason {
	gaps: Record<string, string>
	said?: string
}

const asWritten = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** The pattern of the gap `api`. It matches the name of an API with any `API_PARTS` after it. */
const apiGap = (vendors: readonly string[]): string =>
	`(?<api>${[...API_NAMES, ...vendors].map(asWritten).join('|')})(?: (?:${API_PARTS.join('|')}))*`

/**
 * The patterns of some gaps. The strict ones keep a vendor's message from being taken for a reason. Gaps that are
 * missing here match any text.
 */
const NARROW_GAPS: Record<string, string | undefined> = {
	/** As much text as possible, because the cause may be another reason with a colon. */
	cause: '(?<cause>[^]+)',
	count: '(?<count>\\d+)',
	limit: '(?<limit>\\d+)',
	/** A sentence that may have a colon, or no text at all. */
	others: '(?<others>[^]*)',
	minutes: '(?<minutes>\\d+)',
	/** A name. It has no ": ", which would begin a further reason. */
	provider: '(?<provider>(?:(?!: )[^])*?)',
	/** The status may have its name after it: "401 Unauthorized". */
	status: "(?<status>\\d{3}(?: [A-Za-z' -]*)?)",
}

/**
 * The sentences of all reasons, divided at their gaps. "No key for {provider}." has the `parts` "No key for ",
 * "provider" and ".", and the `words` "No key for " and ".".
 */
let sentences: { name: ReasonName; parts: string[]; words: string[] }[] | undefined

/**
 * Finds the reason that a stored sentence belongs to, because jobs and boards store only the sentence of a failure.
 * `undefined` if the sentence isn't one of the app's own, or was reworded since. `vendors` are names that the sentence
 * may have in place of `{api}`, besides `API_NAMES`.
 */
export function findReason(message: string, vendors: readonly string[] = []): FoundReason | undefined {
	sentences ??= Object.entries(REASONS).map(([name, sentence]) => {
		const parts = sentence.split(/\{(\w+)\}/)
		return { name: name as ReasonName, parts, words: parts.filter((_, index) => index % 2 === 0) }
	})
	for (const { name, parts, words } of sentences) {
		// Checked before `patternOf` is called, because building the patterns of all reasons takes milliseconds.
		if (!words.every((part) => message.includes(part))) continue
		const found = patternOf(parts, vendors).exec(message)
		if (!found) continue
		const { said, ...gaps } = { ...found.groups }
		return { name, gaps, said }
	}
	return undefined
}

function patternOf(parts: string[], vendors: readonly string[]): RegExp {
	const patterns = parts.map((part, index) => {
		if (index % 2 === 0) return asWritten(part)
		if (parts.indexOf(part) < index) return `\\k<${part}>`
		if (part === 'api') return apiGap(vendors)
		return NARROW_GAPS[part] ?? `(?<${part}>[^]*?)`
	})
	return new RegExp(`^${patterns.join('')}(?:(?:: | — )(?<said>[^]+))?$`)
}
