import { fittingFrame, type ShotMedia, type ShotRecord } from '#shared'
import type { StoryMaterial } from '../storyMaterial'
import { whatShotShows } from '../wordsOfShot'

/** What all pictures of a film have in common. */
export interface FilmLook {
	/** The aspect ratio that the user chose for the film. A model may only offer one near it. */
	filmRatio: string
	material: Pick<StoryMaterial, 'styleLine' | 'stylePictures'>
}

/**
 * Says what a shot's pictures have to show now: the aspect ratio, the style and the content. A first frame that was
 * only made or picked for other briefs is outdated. Prompts can't be compared for this, because they differ from vendor
 * to vendor.
 */
export function briefOf(shot: ShotRecord, { filmRatio, material }: FilmLook): string {
	const style = [material.styleLine, ...material.stylePictures.map(({ assetUrl }) => assetUrl)]
	return [filmRatio, ...style, whatShotShows(shot)].filter(Boolean).join('\n')
}

/** The aspect ratio in a brief that `briefOf` has made. */
export const ratioIn = (brief: string): string => brief.split('\n', 1)[0]!

/** The picture that a shot's film can begin with, or `null` if there is none. */
export const openingFrame = (shot: ShotRecord, media: ShotMedia, look: FilmLook): string | null =>
	fittingFrame(shot.id, briefOf(shot, look), media) ?? null
