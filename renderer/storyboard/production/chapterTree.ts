import { frameKey, hasEnded, type OutlineEpisode, type ShotRecord } from '#shared'
import { translateStored } from '../../core/locale'
import { secondsOf } from '../generation/prompts'
import { canBeFilmed } from '../wordsOfShot'
import type { DecoratedShot } from './decorateShots'

export interface ChapterShot {
	shotId: string
	/** The shot's number within its chapter, from 1. */
	index: number
	label: string
	/** How long the shot's film is to be. */
	seconds: number
	/** The shot has a picture that its film can begin with. It may be only a candidate. */
	hasFirstFrame: boolean
	/** The first slot shows a picture that the film can begin with. */
	isPictured: boolean
	/** A picture that the film can begin with is being made. */
	isBeingDrawn: boolean
	hasVideo: boolean
	/** An earlier film fits again, so a batch of films shows that one instead of ordering another. */
	hasFormerFilm: boolean
	/** The shot's film is being made. */
	isFilming: boolean
	/** The shot has no description yet, so it can't be filmed. */
	isWordless: boolean
}

/** An episode, or a scene if the screenplay has only one episode. */
export interface ChapterGroup {
	chapterKey: string
	chapterLabel: string
	shots: ChapterShot[]
}

export const hasMultipleEpisodes = (shots: readonly Pick<ShotRecord, 'epIndex'>[]): boolean =>
	new Set(shots.map(({ epIndex }) => epIndex)).size > 1

/** The number of the scene in the shot's code, such as "S01" in "EP01-S01-003". */
export const sceneCodeOf = ({ code }: Pick<ShotRecord, 'code'>): string => code.split('-')[1]!

export function buildChapterTree(
	shots: readonly DecoratedShot[],
	outline: readonly OutlineEpisode[],
	byEpisode: boolean,
): ChapterGroup[] {
	const groups = new Map<string, ChapterGroup>()
	for (const shot of shots) {
		const { id, code, scene, epIndex, place, desc, frames, isFilmed, film, opening, isBeingDrawn, formerFilm } = shot
		const hasFirstFrame = opening !== null
		const title = outline.find(({ index }) => index === epIndex)?.title
		const [chapterKey, chapterLabel] = byEpisode
			? [`ep${epIndex}`, title || translateStored('storyboard.chapterFallback', { n: epIndex + 1 })]
			: [scene, [sceneCodeOf(shot), place].filter(Boolean).join(' · ')]
		const group = groups.get(chapterKey) ?? { chapterKey, chapterLabel, shots: [] }
		groups.set(chapterKey, group)
		group.shots.push({
			shotId: id,
			index: group.shots.length + 1,
			label: desc.trim() ? desc : code,
			seconds: secondsOf(shot),
			hasFirstFrame,
			isPictured: hasFirstFrame && frames[frameKey(id, 0)] === opening,
			isBeingDrawn,
			hasVideo: isFilmed,
			hasFormerFilm: formerFilm !== undefined,
			isFilming: film !== undefined && !hasEnded(film),
			isWordless: !canBeFilmed(shot, hasFirstFrame),
		})
	}
	return [...groups.values()]
}
