import { findReason } from '#shared'
import type { Locale } from './storedLocale'
import { translateFor } from './translate'
import { translateReason } from './translateReason'

/** What holds a job up, in few words: its vendor, unless people can do something about it. */
export const delayText = (delay: string, locale: Locale): string =>
	findReason(delay)?.name === 'signInOpen' ? translateReason(delay, locale) : translateFor(locale, 'canvas.vendorBusy')
