import { findReason, isOutage, type ReasonName } from '#shared'
import type { Locale } from './storedLocale'
import { translateFor } from './translate'
import { translateReason } from './translateReason'

const MENDABLE: readonly (ReasonName | undefined)[] = ['signInOpen', 'databaseFull', 'diskFull', 'fileTooLarge']

/** Says shortly why a job is delayed. Reasons that the user can fix are named; any other is a busy or silent vendor. */
export function delayText(delay: string, locale: Locale): string {
	if (MENDABLE.includes(findReason(delay)?.name)) return translateReason(delay, locale)
	return translateFor(locale, isOutage(delay) ? 'canvas.vendorSilent' : 'canvas.vendorBusy')
}

/** The vendor's own words about the delay; `undefined` if `delayText` already shows them. */
export function delayReason(delay: string, locale: Locale): string | undefined {
	const reason = translateReason(delay, locale)
	return reason === delayText(delay, locale) ? undefined : reason
}
