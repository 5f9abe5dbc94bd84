import { dictionaries, type TextKey } from './dictionaries'
import { type Locale, readStoredLocale } from './storedLocale'

export type TextParams = Record<string, string | number | null | undefined>

/** The text of a key in one language; empty when that language lacks it. */
export const translateFor = (locale: Locale, key: TextKey, params?: TextParams): string =>
	fillPlaceholders(dictionaries[locale][key] ?? '', params)

/** For code outside screens: a key without a text shows itself. */
export const translateStored = (key: TextKey, params?: TextParams): string =>
	fillPlaceholders(dictionaries[readStoredLocale()][key] ?? key, params)

/** For tables built while a page loads; they keep the language of that moment. */
export const storedLocaleText = (key: TextKey): string => translateFor(readStoredLocale(), key)

function fillPlaceholders(text: string, params?: TextParams): string {
	if (!params) return text
	return text.replace(/\{(\w+)\}/g, (written, name: string) =>
		Object.hasOwn(params, name) ? String(params[name] ?? written) : written,
	)
}
