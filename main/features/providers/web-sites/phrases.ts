/** What a site says, by what it means. */
export type PhraseGroups = Record<string, readonly string[]>

export type PhraseCounts<Groups extends PhraseGroups> = { [Group in keyof Groups]: number }

const countIn = (text: string, phrases: readonly string[]): number =>
	phrases.reduce((sum, phrase) => sum + text.split(phrase).length - 1, 0)

/** How often the page may hold the phrases without the site having said them: it did before, or the order does. */
export const innocentCounts = <Groups extends PhraseGroups>(
	groups: Groups,
	before: PhraseCounts<Groups>,
	order: string,
): PhraseCounts<Groups> =>
	Object.fromEntries(
		Object.entries(groups).map(([group, phrases]) => [group, (before[group] ?? 0) + countIn(order, phrases)]),
	) as PhraseCounts<Groups>
