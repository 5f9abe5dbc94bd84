import type { Locale } from '../storedLocale'
import { common } from './common'
import type { PendingKey } from './pendingKeys'

type Texts = Record<string, readonly [chinese: string, english: string]>

// Each key stands in one file, beside the others of its screen.
const texts = {
	...common,
} satisfies Texts

export type TextKey = keyof typeof texts | PendingKey

type Dictionary = Readonly<Record<string, string>>

const inLanguage = (column: 0 | 1): Dictionary =>
	Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, text[column]]))

export const dictionaries: Record<Locale, Dictionary> = { 'zh-CN': inLanguage(0), 'en-US': inLanguage(1) }
