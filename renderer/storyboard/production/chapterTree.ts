import { frameKey, hasEnded, type OutlineEpisode, type ShotRecord } from '#shared'
import { translateStored } from '../../core/locale'
import { secondsOf } from '../generation/prompts'
import { canBeFilmed } from '../wordsOfShot'
import type { DecoratedShot } from './decorateShots'

export interface ChapterShot {
	shotId: string
	/** Within its chapter, from 1. */
	index: number
	label: string
	/** How long its film is to be. */
	seconds: number
	/** One for what it is to be now. */
	hasFirstFrame: boolean
	/** That one is shown, not a candidate. */
	isPictured: boolean
	/** It is being made. */
	isBeingDrawn: boolean
	hasVideo: boolean
	/** A former film takes its place again: nothing is ordered. */
	hasFormerFilm: boolean
	/** Its film is being made. */
	isFilming: boolean
	/** Nobody has written yet what it shows. */
	isWordless: boolean
}

/** An episode, or a scene where there is only one. */
export interface ChapterGroup {
	chapterKey: string
	chapterLabel: string
	shots: ChapterShot[]
}

export const hasMultipleEpisodes = (shots: readonly Pick<ShotRecord, 'epIndex'>[]): boolean =>
	new Set(shots.map(({ epIndex }) => epIndex)).size > 1

/** The scene as people read it in the shot's own code. */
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
