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
	/** As a model had made it. */
	parsed: ParsedShot | undefined
	/** As people have left it. */
	shown: ParsedShot
	/** Its id in the scene that it comes from. */
	id: string
}

/** The shots of scenes that have become a part of another one, under numbers that none has had there. */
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
