import type { ParsedScene, StoredShots, StoryboardProject } from './script'
import type { ParsedShot } from './shotSchema'
import { movementLabel, shotTypeLabel } from './vocabularies'

export const SHOT_MIN_SECONDS = 3
export const SHOT_MAX_SECONDS = 8

/** "S01" for the first scene. */
export const sceneId = (index: number): string => `S${String(index + 1).padStart(2, '0')}`

const shotCode = (episode: number, scene: string, number: number): string =>
	`EP${String(episode).padStart(2, '0')}-${scene}-${String(number).padStart(3, '0')}`

/** The id of a shot, under which its pictures, films and jobs are stored. `episode` counts from 1. */
export const shotId = (shot: Pick<ParsedShot, 'number'>, episode: number, scene: string, index: number): string =>
	shotCode(episode, scene, shot.number ?? index + 1)

/** The episode in the ids of a scene's shots, from 1. It stays when other episodes are put before it. */
export const idEpisodeOf = ({ idEpisode, epIndex = 0 }: Pick<ParsedScene, 'idEpisode' | 'epIndex'>): number =>
	(idEpisode ?? epIndex) + 1

/** The slot of a shot's film. Slots 0 to 63 are for its pictures. */
export const FILM_SLOT = -1

export const frameKey = (shotId: string, slot: number): string => `${shotId}:${slot}`

/** "1:05" */
export function secToRuntime(seconds: number): string {
	const whole = Math.max(0, Math.round(seconds))
	return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}

export const shotsRuntime = (shots: readonly Pick<Partial<ParsedShot>, 'durationSec'>[]): number =>
	shots.reduce((sum, { durationSec = 0 }) => sum + durationSec, 0)

/** The list that is stored under the key. If there is none or it is empty, `fallback`. */
export function mergeShots<Shot>(
	fallback: Shot[] | undefined,
	stored: Readonly<Record<string, Shot[] | undefined>>,
	key: string,
): Shot[] {
	const list = stored[key]
	return Array.isArray(list) && list.length > 0 ? list : (fallback ?? [])
}

export const highestNumber = (shots: Pick<ParsedShot, 'number'>[], before = 0): number =>
	shots.reduce((highest, { number = 0 }) => Math.max(highest, number), before)

/**
 * Gives each shot of a scene its own number. A shot without a number, or with that of an earlier shot in the list, gets
 * the next number after `highest`, the highest that the scene has ever had. If no shot needs a number, the list itself
 * is returned.
 */
export function numberShots<Shot extends Pick<ParsedShot, 'number'>>(shots: Shot[], highest = 0): Shot[] {
	const taken = new Set<number>()
	let last = highestNumber(shots, highest)
	const numbered = shots.map((shot) => {
		const isItsOwn = shot.number !== undefined && !taken.has(shot.number)
		const number = isItsOwn ? shot.number! : ++last
		taken.add(number)
		return isItsOwn ? shot : { ...shot, number }
	})
	return numbered.some((shot, index) => shot !== shots[index]) ? numbered : shots
}

/**
 * Replaces the shots of a scene, and numbers the new ones. Pages call this for their own copy and then send the
 * numbered list, so that the main process stores the same numbers.
 */
export function withShots(
	{ shots, shotNumbers }: Pick<StoryboardProject, 'shots' | 'shotNumbers'>,
	sceneId: string,
	list: ParsedShot[],
): Pick<StoryboardProject, 'shots' | 'shotNumbers'> {
	const highest = shotNumbers[sceneId]
	const numbered = numberShots(list, highest)
	return {
		shots: { ...shots, [sceneId]: numbered },
		shotNumbers: { ...shotNumbers, [sceneId]: highestNumber(numbered, highest) },
	}
}

/** The present shots of a scene, each with its number. Code that changes the list has to keep these numbers. */
export const sceneShots = (scene: Pick<ParsedScene, 'index' | 'shots'>, stored: StoredShots): ParsedShot[] =>
	numberShots(mergeShots(scene.shots, stored, sceneId(scene.index)))

/** A shot as a row of the storyboard; `episode` counts from 1. */
export const toShotRecord = (
	shot: ParsedShot,
	episode: number,
	scene: string,
	index: number,
	shown = { episode, scene },
) => ({
	...shot.extras,
	id: shotId(shot, episode, scene, index),
	/** The code that the user sees. It looks like the id, but names the present position of the shot. */
	code: shotCode(shown.episode, shown.scene, index + 1),
	scene,
	parsed: shot,
	name: shot.name ?? null,
	desc: shot.desc,
	runtime: secToRuntime(shot.durationSec),
	shotType: shotTypeLabel(shot.shotType),
	movement: movementLabel(shot.movement),
	lens: shot.lens ?? '',
	chars: shot.characters,
	props: shot.props ?? [],
	variants: ['A'],
	active: 'A',
	status: 'queued',
	art: '',
})
