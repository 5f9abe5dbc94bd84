import { fillGaps, type GapArgs } from '#shared'
import { type TextKey, texts } from './dictionaries'
import { type Locale, readStoredLocale } from './storedLocale'

type TextValue = string | number | null | undefined
export type TextParams = Record<string, TextValue>

/** What a lookup takes beside its key: a text with placeholders wants their values, no more and no less. */
export type TextArgs<Key extends TextKey> = TextKey extends Key
	? [params?: TextParams]
	: GapArgs<(typeof texts)[Key][0], TextParams>

const COLUMNS: Record<Locale, 0 | 1> = { 'zh-CN': 0, 'en-US': 1 }

/** As written. Nothing for a key that came from elsewhere and doesn't exist. */
const textIn = (locale: Locale, key: TextKey): string | undefined => texts[key]?.[COLUMNS[locale]]

/** In "{count} node(s)" the number before it decides about the ending. */
const withEndings = (text: string, params: TextParams = {}): string =>
	text.replace(/(\{(\w+)\}[^{}()]*)\((e?s)\)/g, (written, before: string, name: string, ending: string) => {
		if (!Object.hasOwn(params, name)) return written
		return Number(params[name]) === 1 ? before : before + ending
	})

const fill = (text: string, params?: TextParams): string => fillGaps(withEndings(text, params), params)

/** The text of a key in one language; empty when that language lacks it. */
export const translateFor = <Key extends TextKey>(locale: Locale, key: Key, ...[params]: TextArgs<Key>): string =>
	fill(textIn(locale, key) ?? '', params)

/** For code outside screens: a key without a text shows itself. */
export const translateStored = <Key extends TextKey>(key: Key, ...[params]: TextArgs<Key>): string =>
	fill(textIn(readStoredLocale(), key) ?? key, params)

/** For getters of tables that outlive a switch of the language: the text as written, in that of the moment. */
export const storedLocaleText = (key: TextKey): string => translateFor(readStoredLocale(), key)
