/** Phrases that a site uses, grouped by what they mean. */
export type PhraseGroups = Record<string, readonly string[]>

export type PhraseCounts<Groups extends PhraseGroups> = { [Group in keyof Groups]: number }

const countIn = (text: string, phrases: readonly string[]): number =>
	phrases.reduce((sum, phrase) => sum + text.split(phrase).length - 1, 0)

/**
 * How often the page contains the phrases before the site answers, in earlier messages and in the order itself. A
 * higher count means that the site has said one.
 */
export const innocentCounts = <Groups extends PhraseGroups>(
	groups: Groups,
	before: PhraseCounts<Groups>,
	order: string,
): PhraseCounts<Groups> =>
	Object.fromEntries(
		Object.entries(groups).map(([group, phrases]) => [group, (before[group] ?? 0) + countIn(order, phrases)]),
	) as PhraseCounts<Groups>
