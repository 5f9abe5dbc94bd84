import { type ShotRecord, shotPrompt } from '#shared'
import { recordOf } from '#vendors'
import { collectShotFieldValues, factsOf } from './production/fieldSummaries'
import { EXTRA_SCENE_FIELDS, IMAGE_CHIP_KINDS, VIDEO_FULL_KINDS, VIDEO_MOTION_KINDS } from './sceneFields'

interface Wanted {
	/** Of the picture. */
	slot?: number
	/** The film begins with a picture. */
	isFramed?: boolean
	/** Who makes it: each vendor reads one language best. */
	vendorType: string | undefined
}

/** The words for a shot's picture or film, until somebody writes others. A shot that says nothing is asked for by its id. */
export function wordsOfShot(shot: ShotRecord, makes: 'image' | 'video', wanted: Wanted): string {
	const { slot, isFramed = false, vendorType } = wanted
	// Pictures show already who is there and what it looks like.
	const kinds = makes === 'image' ? IMAGE_CHIP_KINDS : isFramed ? VIDEO_MOTION_KINDS : VIDEO_FULL_KINDS
	const facts = factsOf(collectShotFieldValues(shot, EXTRA_SCENE_FIELDS), kinds)
	const parsed = { ...shot.parsed, desc: shot.desc.trim() || shot.id }
	return shotPrompt(parsed, makes, { slot, language: recordOf(vendorType).promptLanguage, facts })
}
