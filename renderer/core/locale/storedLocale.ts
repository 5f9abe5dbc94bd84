/*
 * Keeps the chosen language in page storage and puts it on the document's root element. Reading
 * checks the stored value, so a missing, unreadable or unsupported entry counts as Chinese.
 * Storing a language leaves the document's `lang` as it is; that takes a separate call to
 * `applyDocumentLang`.
 */
import { readStored, writeStored } from '../pageStorage'

export type Locale = 'zh-CN' | 'en-US'

export const LOCALE_STORAGE_KEY = 'vellora:locale'
const DEFAULT_LOCALE: Locale = 'zh-CN'

export const isSupportedLocale = (value: unknown): value is Locale => value === 'zh-CN' || value === 'en-US'

/** The language picked last in any window; Chinese until someone picks. */
export function readStoredLocale(): Locale {
	const stored = readStored(LOCALE_STORAGE_KEY)
	return isSupportedLocale(stored) ? stored : DEFAULT_LOCALE
}

export const storeLocale = (locale: Locale): void => writeStored(LOCALE_STORAGE_KEY, locale)

export function applyDocumentLang(locale: Locale): void {
	// Without a DOM there is no root element to mark, and touching `document` would throw.
	if (typeof document === 'undefined') return
	// `en-US` is shortened to `en` here, so this attribute can't be compared with a `Locale`.
	document.documentElement.lang = locale === 'zh-CN' ? 'zh-CN' : 'en'
}
