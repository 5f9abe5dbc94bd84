import { findReason, type ReasonName } from '#shared'
import type { Locale } from './storedLocale'
import { translateFor } from './translate'
import { translateReason } from './translateReason'

const MENDABLE: readonly (ReasonName | undefined)[] = ['signInOpen', 'databaseFull', 'diskFull', 'fileTooLarge']

/** What holds a job up, in few words: its vendor, unless people can do something about it. */
export const delayText = (delay: string, locale: Locale): string =>
	MENDABLE.includes(findReason(delay)?.name)
		? translateReason(delay, locale)
		: translateFor(locale, 'canvas.vendorBusy')
