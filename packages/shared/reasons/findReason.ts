import { REASONS, type Reason, type ReasonName } from './reasons'
import { API_NAMES, API_PARTS } from './vendorReasons'

interface FoundReason extends Reason {
	gaps: Record<string, string>
	said?: string
}

const asWritten = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** The name of an API. What was asked for may follow it. */
const apiGap = (vendors: readonly string[]): string =>
	`(?<api>${[...API_NAMES, ...vendors].map(asWritten).join('|')})(?: (?:${API_PARTS.join('|')}))*`

/** What these gaps hold; the others hold any words. A vendor's own sentence must not be taken for one of ours. */
const NARROW_GAPS: Record<string, string | undefined> = {
	/** All that follows: it may be another reason, with a colon of its own. */
	cause: '(?<cause>[^]+)',
	count: '(?<count>\\d+)',
	limit: '(?<limit>\\d+)',
	/** A sentence with a colon of its own. */
	others: '(?<others>[^]*)',
	minutes: '(?<minutes>\\d+)',
	/** No sentence of its own, with a reason behind it. */
	provider: '(?<provider>(?:(?!: )[^])*?)',
	/** With its name: "401 Unauthorized". */
	status: "(?<status>\\d{3}(?: [A-Za-z' -]*)?)",
}

/** Each sentence as its words and the names of its gaps in turn. */
let sentences: { name: ReasonName; parts: string[]; words: string[] }[] | undefined

/**
 * Which of the app's own reasons a stored sentence is: jobs and boards hold nothing else of a failure. Nothing when it is
 * somebody else's. It may be about one of the vendors. A sentence from before a rewording isn't known again.
 */
export function findReason(message: string, vendors: readonly string[] = []): FoundReason | undefined {
	sentences ??= Object.entries(REASONS).map(([name, sentence]) => {
		const parts = sentence.split(/\{(\w+)\}/)
		return { name: name as ReasonName, parts, words: parts.filter((_, index) => index % 2 === 0) }
	})
	for (const { name, parts, words } of sentences) {
		// Building the patterns of all reasons would take 20 ms when the first one is shown.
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
