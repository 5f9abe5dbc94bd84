import {
	highestNumber,
	idEpisodeOf,
	numberShots,
	type ParsedShot,
	type StoryboardProject,
	sceneId,
	sceneShots,
	shotId,
} from '#shared'
import type { PlannedScene } from './planDraft'

export interface JoinedShot {
	/** The shot as a model made it. `undefined` if the user has added it. */
	parsed: ParsedShot | undefined
	/** The shot with the user's changes. */
	shown: ParsedShot
	/** The shot's id in the scene that it comes from. */
	id: string
}

/** The shots of the scenes that are a part of `scene` now. They get numbers that no shot of `scene` has ever had. */
export function joinedShots(
	{ scene, joined }: NonNullable<PlannedScene['before']>,
	{ shots, shotNumbers }: Pick<StoryboardProject, 'shots' | 'shotNumbers'>,
): JoinedShot[] {
	let last = highestNumber(sceneShots(scene, shots), shotNumbers[sceneId(scene.index)])
	return joined.flatMap((other) => {
		const parsed = numberShots(other.shots)
		return sceneShots(other, shots).map((shot, at) => {
			const number = ++last
			const before = parsed.find((one) => one.number === shot.number)
			return {
				parsed: before && { ...before, number },
				shown: { ...shot, number },
				id: shotId(shot, idEpisodeOf(other), sceneId(other.index), at),
			}
		})
	})
}
