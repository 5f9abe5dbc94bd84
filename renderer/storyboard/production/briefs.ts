import { frameKey, type ShotRecord } from '#shared'
import type { StoryMaterial } from '../storyMaterial'
import { whatShotShows } from '../wordsOfShot'
import type { ShotMedia } from './shotMedia'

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

/** What was made or picked for each brief, the one that was chosen last first. A film's brief is its first frame. */
export type Briefs = Readonly<Record<string, string[] | undefined>>

const known = new WeakMap<Briefs, ReadonlySet<string | undefined>>()

/** Uploads and pictures of the canvas were made for none. */
export function hasBrief(url: string, briefs: Briefs): boolean {
	const urls = known.get(briefs) ?? new Set(Object.values(briefs).flat())
	known.set(briefs, urls)
	return urls.has(url)
}

/** What a shot's film can begin with: the picture in its place, else a candidate that was made for what it is to be now. */
export function openingFrame(shot: ShotRecord, { frames, variants, briefs }: ShotMedia, look: FilmLook): string | null {
	const place = frameKey(shot.id, 0)
	const shown = frames[place]
	if (shown && !hasBrief(shown, briefs)) return shown
	const fitting = briefs[briefOf(shot, look)] ?? []
	if (shown && fitting.includes(shown)) return shown
	return fitting.find((url) => variants[place]?.includes(url)) ?? null
}
