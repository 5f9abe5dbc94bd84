import { fillGaps, type GapArgs } from '#shared'
import { type TextKey, texts } from './dictionaries'
import { type Locale, readStoredLocale } from './storedLocale'

type TextValue = string | number | null | undefined
export type TextParams = Record<string, TextValue>

/** The arguments of a translation after its key. A text with placeholders needs exactly their values. */
export type TextArgs<Key extends TextKey> = TextKey extends Key
	? [params?: TextParams]
	: GapArgs<(typeof texts)[Key][0], TextParams>

const COLUMNS: Record<Locale, 0 | 1> = { 'zh-CN': 0, 'en-US': 1 }

/** The text with its placeholders. `undefined` for an unknown key, because some keys are put together at run time. */
const textIn = (locale: Locale, key: TextKey): string | undefined => texts[key]?.[COLUMNS[locale]]

/** Decides about plural endings: "{count} node(s)" becomes "{count} node" if `count` is 1, else "{count} nodes". */
const withEndings = (text: string, params: TextParams = {}): string =>
	text.replace(/(\{(\w+)\}[^{}()]*)\((e?s)\)/g, (written, before: string, name: string, ending: string) => {
		if (!Object.hasOwn(params, name)) return written
		return Number(params[name]) === 1 ? before : before + ending
	})

const fill = (text: string, params?: TextParams): string => fillGaps(withEndings(text, params), params)

/** The text of a key in one language. Empty for an unknown key. */
export const translateFor = <Key extends TextKey>(locale: Locale, key: Key, ...[params]: TextArgs<Key>): string =>
	fill(textIn(locale, key) ?? '', params)

/** Translates into the stored language, for code outside React. An unknown key is returned as the text. */
export const translateStored = <Key extends TextKey>(key: Key, ...[params]: TextArgs<Key>): string =>
	fill(textIn(readStoredLocale(), key) ?? key, params)

/** The text in the current language. Constant tables call it in getters, so that they follow a change of language. */
export const storedLocaleText = (key: TextKey): string => translateFor(readStoredLocale(), key)
