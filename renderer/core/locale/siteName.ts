import { knownName } from './knownName'
import type { Locale } from './storedLocale'

/** The name of a service that users sign in to at its web site: the vendor's name without the `(Web)` at its end. */
export const siteName = (providerId: string, locale?: Locale): string =>
	knownName(providerId, locale).replace(/\s*[(（].*/, '')
