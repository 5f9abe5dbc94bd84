/** The values that a skill can find in a prompt, each with its keywords. The entries are tried in this order. */
export type KeywordTable<Value extends string> = Readonly<Record<Value, { keywords: RegExp }>>

/**
 * Finds any of the alternatives as a whole word, in any letter case. Only the letters A to Z, digits and "_" continue a
 * word, so "cat" is also found in "猫cat". Chinese words are found anywhere in a text.
 */
export const words = (alternatives: string, chinese?: string): RegExp =>
	new RegExp(`(?<!\\w)(?:${alternatives})(?!\\w)${chinese ? `|${chinese}` : ''}`, 'gi')

export const valuesOf = <Value extends string>(table: Readonly<Record<Value, unknown>>): Value[] =>
	Object.keys(table) as Value[]

/** The first entry with a keyword in the prompt, even if later entries have more of them. */
export const firstKeywordMatch = <Value extends string>(
	prompt: string,
	table: KeywordTable<Value>,
): Value | undefined => valuesOf(table).find((value) => prompt.search(table[value].keywords) >= 0)

export const countKeywordHits = (prompt: string, keywords: RegExp): number => prompt.match(keywords)?.length ?? 0
