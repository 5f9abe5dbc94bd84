import { blankShot, type ShotRecord, shotPrompt, withoutVoiceNote } from '#shared'
import { recordOf } from '#vendors'
import { type TextKey, translateFor } from '../core/locale'
import { unique } from '../nodes/nodeFields'
import { stripMentions } from './generation/prompts'
import { collectShotFieldValues, factsOf } from './production/fieldSummaries'
import { EXTRA_SCENE_FIELDS, IMAGE_CHIP_KINDS, VIDEO_FULL_KINDS, VIDEO_MOTION_KINDS } from './sceneFields'

interface Part {
	/** The slot of the picture. */
	slot?: number
	/** The film begins with a picture. */
	isFramed?: boolean
}

interface Wanted extends Part {
	/** The type of the vendor, which decides the language of the prompt. */
	vendorType: string | undefined
}

type Language = 'zh' | 'en'

/** The extra fields, named in the language of the prompt and not in that of the interface. */
const fieldsIn = (language: Language) =>
	EXTRA_SCENE_FIELDS.map(({ key }) => ({
		key,
		label: translateFor(language === 'zh' ? 'zh-CN' : 'en-US', `sceneField.${key}` as TextKey),
	}))

/**
 * The prompt for a shot's picture or film, unless the user writes another. Empty if the shot only says how it is
 * filmed, because a picture made from "wide shot, static" would be wasted money.
 */
export const wordsOfShot = (shot: ShotRecord, makes: 'image' | 'video', { vendorType, ...part }: Wanted): string =>
	wordsIn(recordOf(vendorType).promptLanguage, shot, makes, part)

function wordsIn(language: Language, shot: ShotRecord, makes: 'image' | 'video', part: Part): string {
	const { slot, isFramed = false } = part
	const { shotType, movement, lens, promptEn, promptZh } = shot.parsed
	// A film that begins with a picture only needs the extra fields about motion, because the picture shows the rest.
	const kinds = makes === 'image' ? IMAGE_CHIP_KINDS : isFramed ? VIDEO_MOTION_KINDS : VIDEO_FULL_KINDS
	const facts = factsOf(collectShotFieldValues(shot, fieldsIn(language)), kinds)
	const parsed = { ...shot.parsed, desc: shot.desc.trim() || promptEn?.trim() || promptZh?.trim() || '' }
	const words = shotPrompt(parsed, makes, { slot, language, facts })
	const camera = { ...blankShot(), shotType, movement, lens }
	if (words === shotPrompt(camera, makes, { language, facts: [] })) return ''
	return stripMentions(words, shot.chars.map(withoutVoiceNote))
}

const shown = new WeakMap<ShotRecord, string>()

/** The prompt of a shot's first picture in both languages, so that it doesn't depend on the vendor. */
export function whatShotShows(shot: ShotRecord): string {
	const known = shown.get(shot)
	if (known !== undefined) return known
	const inEach = (['en', 'zh'] as const).map((language) => wordsIn(language, shot, 'image', { slot: 0 }))
	const words = unique(inEach).join('\n')
	shown.set(shot, words)
	return words
}

/** Whether a shot says enough for a film. Without a first frame, it also has to say enough for that picture. */
export const canBeFilmed = (shot: ShotRecord, isFramed: boolean): boolean =>
	wordsOfShot(shot, 'video', { isFramed, vendorType: undefined }) !== '' &&
	(isFramed || wordsOfShot(shot, 'image', { slot: 0, vendorType: undefined }) !== '')
