import { fittingFrame, type ShotMedia, type ShotRecord } from '#shared'
import type { StoryMaterial } from '../storyMaterial'
import { whatShotShows } from '../wordsOfShot'

/** What all pictures of a film have in common. */
export interface FilmLook {
	/** As it was chosen for the film: a model may only come near it. */
	filmRatio: string
	material: Pick<StoryMaterial, 'styleLine' | 'stylePictures'>
}

/**
 * What a shot's pictures are to be now. Neither the prompt nor the shape that a model has made of it would do: both differ
 * from one vendor to the next.
 */
export function briefOf(shot: ShotRecord, { filmRatio, material }: FilmLook): string {
	const style = [material.styleLine, ...material.stylePictures.map(({ assetUrl }) => assetUrl)]
	return [filmRatio, ...style, whatShotShows(shot)].filter(Boolean).join('\n')
}

/** The shape that it asks for. */
export const ratioIn = (brief: string): string => brief.split('\n', 1)[0]!

/** What a shot's film can begin with. */
export const openingFrame = (shot: ShotRecord, media: ShotMedia, look: FilmLook): string | null =>
	fittingFrame(shot.id, briefOf(shot, look), media) ?? null
