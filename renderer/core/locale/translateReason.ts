import { fillGaps, findReason, mapValues } from '#shared'
import { VENDOR_RECORDS } from '#vendors'
import { reasonTexts } from './dictionaries'
import { knownName } from './knownName'
import { type Locale, readStoredLocale } from './storedLocale'
import { translateFor } from './translate'

const vendorNames = Object.values(VENDOR_RECORDS).map(({ name }) => name)

/**
 * Why something failed, in the person's language when it is one of the app's own reasons. What a vendor or a plugin says
 * stays as it is.
 */
export function translateReason(message: string, locale: Locale = readStoredLocale()): string {
	const found = findReason(message, vendorNames)
	const words = found && reasonTexts[locale][found.name]
	if (!words) return message
	const translate = (part: string) => translateReason(part, locale)
	const reason = fillGaps(
		words,
		mapValues(found.gaps, (gap) => knownName(translate(gap), locale)),
	)
	return found.said ? translateFor(locale, 'common.reason', { reason, said: translate(found.said) }) : reason
}
