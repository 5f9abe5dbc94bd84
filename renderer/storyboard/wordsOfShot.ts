import { blankShot, type ShotRecord, shotPrompt, withoutVoiceNote } from '#shared'
import { recordOf } from '#vendors'
import { type TextKey, translateFor } from '../core/locale'
import { unique } from '../nodes/nodeFields'
import { stripMentions } from './generation/prompts'
import { collectShotFieldValues, factsOf } from './production/fieldSummaries'
import { EXTRA_SCENE_FIELDS, IMAGE_CHIP_KINDS, VIDEO_FULL_KINDS, VIDEO_MOTION_KINDS } from './sceneFields'

interface Part {
	/** Of the picture. */
	slot?: number
	/** The film begins with a picture. */
	isFramed?: boolean
}

interface Wanted extends Part {
	/** Who makes it: each vendor reads one language best. */
	vendorType: string | undefined
}

type Language = 'zh' | 'en'

/** Named as the model reads them, whatever the language of the interface is. */
const fieldsIn = (language: Language) =>
	EXTRA_SCENE_FIELDS.map(({ key }) => ({
		key,
		label: translateFor(language === 'zh' ? 'zh-CN' : 'en-US', `sceneField.${key}` as TextKey),
	}))

/**
 * The words for a shot's picture or film, until somebody writes others. None for a shot that says nothing but how it is
 * filmed: nobody wants to pay for "wide shot, static".
 */
export const wordsOfShot = (shot: ShotRecord, makes: 'image' | 'video', { vendorType, ...part }: Wanted): string =>
	wordsIn(recordOf(vendorType).promptLanguage, shot, makes, part)

function wordsIn(language: Language, shot: ShotRecord, makes: 'image' | 'video', part: Part): string {
	const { slot, isFramed = false } = part
	const { shotType, movement, lens, promptEn, promptZh } = shot.parsed
	// Pictures show already who is there and what it looks like.
	const kinds = makes === 'image' ? IMAGE_CHIP_KINDS : isFramed ? VIDEO_MOTION_KINDS : VIDEO_FULL_KINDS
	const facts = factsOf(collectShotFieldValues(shot, fieldsIn(language)), kinds)
	const parsed = { ...shot.parsed, desc: shot.desc.trim() || promptEn?.trim() || promptZh?.trim() || '' }
	const words = shotPrompt(parsed, makes, { slot, language, facts })
	const camera = { ...blankShot(), shotType, movement, lens }
	if (words === shotPrompt(camera, makes, { language, facts: [] })) return ''
	return stripMentions(words, shot.chars.map(withoutVoiceNote))
}

const shown = new WeakMap<ShotRecord, string>()

/** What a shot's first picture is to show, whoever makes it. */
export function whatShotShows(shot: ShotRecord): string {
	const known = shown.get(shot)
	if (known !== undefined) return known
	const inEach = (['en', 'zh'] as const).map((language) => wordsIn(language, shot, 'image', { slot: 0 }))
	const words = unique(inEach).join('\n')
	shown.set(shot, words)
	return words
}

/** Whether it says enough for a film, and for the first frame that is made for that where there is none. */
export const canBeFilmed = (shot: ShotRecord, isFramed: boolean): boolean =>
	wordsOfShot(shot, 'video', { isFramed, vendorType: undefined }) !== '' &&
	(isFramed || wordsOfShot(shot, 'image', { slot: 0, vendorType: undefined }) !== '')
