export type { TextKey } from './dictionaries'
export { LocaleProvider, useLocale } from './LocaleProvider'
export { applyDocumentLang, isSupportedLocale, type Locale, readStoredLocale } from './storedLocale'
export {
	storedLocaleText,
	type TextParams,
	translateFor,
	translateStored,
} from './translate'
