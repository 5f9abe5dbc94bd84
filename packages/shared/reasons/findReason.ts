import { REASONS, type ReasonName } from './reasons'
import { API_NAMES, API_PARTS } from './vendorReasons'

export interface FoundReason {
	name: ReasonName
	gaps: Record<string, string>
	/** What somebody else said about it, after the sentence. */
	said?: string
}

/** What these gaps hold; the others hold any words. A vendor's own sentence must not be taken for one of ours. */
const NARROW_GAPS: Record<string, string | undefined> = {
	// People need only the name.
	api: `(?<api>${API_NAMES.join('|')})(?: (?:${API_PARTS.join('|')}))*`,
	count: '(?<count>\\d+)',
	minutes: '(?<minutes>\\d+)',
	/** With its name: "401 Unauthorized". */
	status: "(?<status>\\d{3}(?: [A-Za-z' -]*)?)",
}

let patterns: [ReasonName, RegExp][] | undefined

/** Which of the app's own reasons a message is; nothing when it is somebody else's. */
export function findReason(message: string): FoundReason | undefined {
	patterns ??= Object.entries(REASONS).map(([name, sentence]) => [name as ReasonName, patternOf(sentence)])
	for (const [name, pattern] of patterns) {
		const found = pattern.exec(message)
		if (!found) continue
		const { said, ...gaps } = { ...found.groups }
		return { name, gaps, said }
	}
	return undefined
}

function patternOf(sentence: string): RegExp {
	const parts = sentence.split(/\{(\w+)\}/).map((part, index) => {
		const isGap = index % 2 === 1
		return isGap ? (NARROW_GAPS[part] ?? `(?<${part}>[^]*?)`) : part.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
	})
	return new RegExp(`^${parts.join('')}(?:(?:: | — )(?<said>[^]+))?$`)
}
