import { findReason, isOutage, type ReasonName } from '#shared'
import type { Locale } from './storedLocale'
import { translateFor } from './translate'
import { translateReason } from './translateReason'

const MENDABLE: readonly (ReasonName | undefined)[] = ['signInOpen', 'databaseFull', 'diskFull', 'fileTooLarge']

/**
 * Says in a few words why a job is delayed. Only the reasons in `MENDABLE` are named. For all others, the text says
 * that the vendor is busy or doesn't answer.
 */
export function delayText(delay: string, locale: Locale): string {
	if (MENDABLE.includes(findReason(delay)?.name)) return translateReason(delay, locale)
	return translateFor(locale, isOutage(delay) ? 'canvas.vendorSilent' : 'canvas.vendorBusy')
}

/** The full reason for the delay. `undefined` if `delayText` already shows it. */
export function delayReason(delay: string, locale: Locale): string | undefined {
	const reason = translateReason(delay, locale)
	return reason === delayText(delay, locale) ? undefined : reason
}
