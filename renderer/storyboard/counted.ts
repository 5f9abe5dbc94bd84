import type { TextKey } from '../core/locale'

/** Texts with a second form for one thing. */
type Counted = { [Key in TextKey]: `${Key}One` extends TextKey ? Key : never }[TextKey]

export type Translate = (key: TextKey, values?: Record<string, number>) => string

/** "1 shot", "2 shots" */
export const counted = (t: Translate, key: Counted, count: number): string =>
	t((count === 1 ? `${key}One` : key) as TextKey, { count })
