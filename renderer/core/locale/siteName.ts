import { knownName } from './knownName'
import type { Locale } from './storedLocale'

/** A service that people sign in to, as they call its site: without the note that it is used there. */
export const siteName = (providerId: string, locale?: Locale): string =>
	knownName(providerId, locale).replace(/\s*[(（].*/, '')
