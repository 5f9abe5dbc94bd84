export { delayReason, delayText } from './delayText'
export type { TextKey } from './dictionaries'
export { knownName, modelInWords } from './knownName'
export { LocaleProvider, type Translate, tellLocale, useLocale } from './LocaleProvider'
export { siteName } from './siteName'
export { type Locale, readStoredLocale } from './storedLocale'
export {
	storedLocaleText,
	translateFor,
	translateStored,
} from './translate'
export { translateReason } from './translateReason'
