import {
	frameKey,
	idEpisodeOf,
	numberShots,
	type ParsedScene,
	type ParsedShot,
	type SceneEdits,
	type StoryboardProject,
	sceneId,
	sceneShots,
	shotId,
	UNREAD,
} from '#shared'
import type { ReadScene } from '../scripts/readScenes'
import { hasSameHeading } from './compareDrafts'
import { type JoinedShot, joinedShots } from './joinedShots'
import { editsOf } from './openScript'
import { moveToEpisode } from './placeEpisodes'
import type { PlannedScene } from './planDraft'
import { renewShots } from './renewShots'
import { textOfScene } from './scriptTexts'

export interface PlacedScene {
	scene: ParsedScene
	edits: SceneEdits
	/** The scene that this one was before. `undefined` if the scene is new or a model has read its changed text. */
	stays?: ParsedScene
	/** Pairs of shot ids. The pictures and films of the shot `from` are copied to the shot `to`. */
	copied: { from: string; to: string }[]
}

interface Place {
	index: number
	epIndex: number | undefined
	answer: ReadScene | undefined
	project: StoryboardProject
	now: number
}

/**
 * Turns a scene of a draft into a scene of the script. Its earlier shots stay if they still fit, with their pictures
 * and films.
 */
export function placeScene(
	planned: PlannedScene,
	{ index, epIndex, answer, project, now: changedAt }: Place,
): PlacedScene {
	if (!planned.before) {
		const { known: _, ...said } = answer ?? unreadScene(planned)
		const shots = numberShots(said.shots, project.shotNumbers[sceneId(index)])
		const scene = { index, ...(epIndex !== undefined && { epIndex }), ...said, shots }
		return { scene, edits: { shots: {}, scenePromptTags: {}, sceneFieldRoutes: {} }, copied: [] }
	}
	const { scene: former, from, scriptId, isSame } = planned.before
	const source = scriptId ? editsOf(project, scriptId) : { ...project, shots: {} }
	const [id, formerId] = [sceneId(index), sceneId(former.index)]
	const joined = joinedShots(planned.before, project)
	// New shots get numbers that neither the old nor the new scene id has had, so they get no film of another shot.
	const known = [project.shotNumbers[id], project.shotNumbers[formerId], ...joined.map(({ shown }) => shown.number)]
	const highest = Math.max(...known.map((number = 0) => number))
	const stored = source.shots[formerId]
	const shown = sceneShots(former, source.shots)
	const idsOf = (scene: ParsedScene, shots: ParsedShot[]) =>
		shots.map((shot, at) => shotId(shot, idEpisodeOf(scene), sceneId(scene.index), at))

	const isMade = isSame && ((stored && !isAlike(stored, former.shots)) || idsOf(former, shown).some(hasMedia(project)))
	const now = answer
		? renewScene(former, answer, { shown, joined, highest, keepsShots: isMade || answer.shots.length === 0 })
		: { scene: isSame ? upToDate(former, planned.text) : { ...former, isOutdated: true as const }, shots: shown }
	if (answer && !isSame) now.scene.changedAt = changedAt
	const scene = index === former.index ? moveToEpisode(now.scene, epIndex) : moveScene(now.scene, index, epIndex)
	const isEdited = stored !== undefined || from !== 'present' || !isAlike(now.shots, scene.shots)
	const [oldIds, newIds] = [idsOf(former, now.shots), idsOf(scene, now.shots)]
	const madeSince = from === 'present' ? [] : [...joined]
	return {
		scene,
		edits: {
			shots: isEdited ? { [id]: now.shots } : {},
			scenePromptTags: formerId in source.scenePromptTags ? { [id]: source.scenePromptTags[formerId] } : {},
			sceneFieldRoutes: source.sceneFieldRoutes[formerId] ? { [id]: source.sceneFieldRoutes[formerId] } : {},
		},
		stays: isSame || !answer ? former : undefined,
		copied: now.shots.flatMap(({ number, desc }, at) => {
			const own = joined.find(({ shown }) => shown.number === number)?.id ?? oldIds[at]!
			return [takeAlike(madeSince, desc)?.id, own].flatMap((id) =>
				id && id !== newIds[at] ? { from: id, to: newIds[at]! } : [],
			)
		}),
	}
}

/** Takes the first shot with this description out of the list, because several shots may have the same one. */
function takeAlike(shots: JoinedShot[], desc: string): JoinedShot | undefined {
	const at = shots.findIndex(({ shown }) => shown.desc === desc)
	return at < 0 ? undefined : shots.splice(at, 1)[0]
}

/** What a scene has until a model can read it. The user can still have its text divided into shots. */
const unreadScene = ({ heading, text }: PlannedScene): ReadScene => ({
	heading: heading ?? UNREAD,
	summary: UNREAD,
	characters: [],
	location: '',
	timeOfDay: 'UNKNOWN',
	beats: [],
	shots: [],
	text,
	isUntitled: heading === null,
})

/** The scene without `isOutdated`, and with its text, which scenes of early releases lack. */
function upToDate(scene: ParsedScene, text: string): ParsedScene {
	if (scene.text !== undefined && !scene.isOutdated) return scene
	const { isOutdated: _, ...known } = scene
	return { ...known, text: scene.text ?? text }
}

function moveScene(scene: ParsedScene, index: number, epIndex: number | undefined): ParsedScene {
	const { idEpisode: _, epIndex: __, ...rest } = scene
	return { ...rest, index, ...(epIndex !== undefined && { epIndex }) }
}

interface PresentShots {
	shown: ParsedShot[]
	joined: JoinedShot[]
	highest: number | undefined
	/** The present shots stay, because the user works with them or the model has answered with none. */
	keepsShots: boolean
}

function renewScene(former: ParsedScene, { known, ...said }: ReadScene, present: PresentShots) {
	const { shown, joined, highest, keepsShots } = present
	const shots = keepsShots
		? { parsed: former.shots, shown }
		: renewShots(said.shots, {
				parsed: [...numberShots(former.shots), ...joined.flatMap(({ parsed }) => parsed ?? [])],
				shown: [...shown, ...joined.map((shot) => shot.shown)],
				known,
				highest,
			})
	// An unchanged heading keeps its old spelling, because the cover of the place is found by it.
	const staysCalled = former.summary !== UNREAD && hasSameHeading(textOfScene(former), said.text)
	const scene = { ...upToDate(former, said.text), ...said, ...(staysCalled && { heading: former.heading }) }
	return { scene: { ...scene, shots: shots.parsed }, shots: shots.shown }
}

const isAlike = (one: ParsedShot[], other: ParsedShot[]): boolean => JSON.stringify(one) === JSON.stringify(other)

/** All slots of a shot: that of its film, and those of its pictures. */
export const SLOTS = Array.from({ length: 65 }, (_, index) => index - 1)

const hasMedia =
	({ storyboardFrames, storyboardVariants }: StoryboardProject) =>
	(id: string): boolean =>
		SLOTS.map((slot) => frameKey(id, slot)).some((key) => storyboardFrames[key] || storyboardVariants[key]?.length)
