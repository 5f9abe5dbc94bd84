/*
 * Turns a failure into a sentence for the user. A plain message is first matched to a named
 * reason; the reason's text in the chosen language is then filled with its gaps, whose ids are
 * replaced by readable names. Gaps and details can be reasons themselves, so the translation calls
 * itself for them with the same language. What isn't recognised is shown in its own words.
 */
import {
	fillGaps,
	findReason,
	mapValues,
	PUBLISH_PLATFORMS,
	type PublishPlatform,
	REASONS,
	sentenceOf,
	shortApi,
	type Why,
} from '#shared'
import { VENDOR_RECORDS } from '#vendors'
import { heardReason } from '../heardReasons'
import { GAPS_WITH_IDS, reasonTexts } from './dictionaries'
import { knownName } from './knownName'
import { siteName } from './siteName'
import { type Locale, readStoredLocale } from './storedLocale'
import { translateFor } from './translate'

const vendorNames = Object.values(VENDOR_RECORDS).map(({ name }) => name)

/**
 * Why something failed, in the user's language if it is one of the app's own reasons. Other messages, such as those of
 * vendors, stay as they are.
 */
export function translateReason(why: Why, locale: Locale = readStoredLocale()): string {
	// A reason heard from the main process goes first, because it can carry a cause that the
	// sentence leaves out. Only then is the wording itself searched.
	const reason = typeof why === 'string' ? (heardReason(why) ?? findReason(why, vendorNames)) : why
	if (!reason) return sentenceOf(why)
	// A reason without a text in this language falls back to its sentence in `REASONS`.
	const words = reasonTexts[locale][reason.name] ?? REASONS[reason.name]
	const { gaps = {}, said } = reason
	const translate = (part: Why | number) => (typeof part === 'number' ? String(part) : translateReason(part, locale))
	const nameOf = (id: string) => knownName(id, locale)
	const shown = mapValues(gaps, (gap, name) => {
		// The API's name is shortened before the lookup: `Brandnew text` becomes `Brandnew`.
		if (name === 'api') return nameOf(shortApi(String(gap)))
		if (name === 'platforms' || name === 'account') return withPlatformNames(String(gap), locale)
		// The gap holds a site's name, while vendors are looked up by id: `Qwen` becomes
		// `qwen-web`, which is shown as 千问 in Chinese.
		if (name === 'site') return siteName(`${String(gap).toLowerCase()}-web`, locale)
		// Such a gap may list several ids. `minimax / fal` is split, named one by one and joined
		// again as `MiniMax / fal`; a text that is no known id passes through.
		return GAPS_WITH_IDS.includes(name) ? translate(gap).split(' / ').map(nameOf).join(' / ') : translate(gap)
	})
	const told = fillGaps(words, shown)
	// The detail is added after the gaps are filled, so braces in a vendor's message are not taken
	// for gaps of the reason's text.
	return said ? translateFor(locale, 'common.reason', { reason: told, said: translate(said) }) : told
}

/**
 * The word boundaries keep an id from being replaced inside a longer word, and the `g` flag
 * reaches each platform of a list. In `douyin:mei` only `douyin` changes.
 */
const PLATFORM_IDS = new RegExp(`\\b(${PUBLISH_PLATFORMS.join('|')})\\b`, 'g')

const withPlatformNames = (text: string, locale: Locale): string =>
	text.replace(PLATFORM_IDS, (id) => translateFor(locale, `node.publish.platform.${id as PublishPlatform}`))
