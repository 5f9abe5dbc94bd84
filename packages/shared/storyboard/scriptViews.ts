import { peopleIn } from './characters'
import { type OutlineNode, type ParsedScene, type ParsedScript, placeIn, type StoredShots } from './script'
import { idEpisodeOf, sceneId, sceneShots, toShotRecord } from './shots'
import { TIME_OF_DAY_LABELS } from './vocabularies'

type Script = ParsedScript | null | undefined

/** The heading is used only if `location` is missing. An empty location means that the scene names no place. */
const placeOf = ({ location, heading }: ParsedScene): string => location ?? heading

export type ShotRecord = ReturnType<typeof toShotRecord> & {
	place: string
	heading: string
	durationSec: number
	epIndex: number
	shotIdx: number
}

/** All shots as rows, scene by scene, and the scenes that they belong to. */
export function buildShotRecords(script: Script, stored: StoredShots) {
	const scenes = (script?.scenes ?? []).map((scene, index) => {
		const id = sceneId(scene.index)
		const { epIndex = 0 } = scene
		const place = placeOf(scene)
		const shots = sceneShots(scene, stored)
		const shown = { episode: epIndex + 1, scene: sceneId(index) }
		const rows = shots.map((shot, shotIdx): ShotRecord => {
			const record = toShotRecord(shot, idEpisodeOf(scene), id, shotIdx, shown)
			return { ...record, place, heading: placeIn(scene), durationSec: shot.durationSec, epIndex, shotIdx }
		})
		return { id, place, shots, rows }
	})
	return {
		shots: scenes.flatMap(({ rows }) => rows),
		scenes: scenes.map(({ id, place, shots }) => ({ id, label: place, count: shots.length })),
	}
}

export interface OutlineScene {
	sceneId: string
	headingId: string
	label: string
	/** The length of all texts in the scene's `beats`. */
	chars: number
	shots: { id: string; text: string }[]
}

export interface OutlineEpisode {
	index: number
	title: string | null
	scenes: OutlineScene[]
}

export function buildScriptOutline(script: Script, stored: StoredShots): OutlineEpisode[] {
	const episodes = new Map<number, OutlineEpisode>()
	for (const scene of script?.scenes ?? []) {
		const { epIndex: index = 0 } = scene
		const title = script?.episodes?.find((episode) => episode.index === index)?.title ?? null
		const episode = episodes.get(index) ?? { index, title, scenes: [] }
		episodes.set(index, episode)
		episode.scenes.push(toOutlineScene(scene, stored))
	}
	return [...episodes.values()].sort((a, b) => a.index - b.index)
}

function toOutlineScene(scene: ParsedScene, stored: StoredShots): OutlineScene {
	const id = sceneId(scene.index)
	return {
		sceneId: id,
		headingId: `sh-${scene.index}`,
		label: placeOf(scene),
		chars: scene.beats.reduce((sum, { text }) => sum + text.length, 0),
		shots: sceneShots(scene, stored).map(({ desc }, index) => ({ id: `${id}-sh-${index}`, text: desc })),
	}
}

export interface OutlineTreeItem {
	key: string
	/** 0 for roots. */
	depth: number
	title: string
	scene: OutlineScene | null
	children: OutlineTreeItem[]
}

/**
 * The script's own outline, if all scenes in it exist. Otherwise the episodes with their scenes, or only the scenes if
 * there is just one episode and it has no title.
 */
export function buildOutlineTree(
	episodes: OutlineEpisode[],
	outline: OutlineNode[] = [],
	episodeTitle = (number: number) => `Episode ${number}`,
): OutlineTreeItem[] {
	const scenes = new Map(
		episodes.flatMap(({ scenes }) => scenes).map((scene) => [Number(scene.sceneId.slice(1)) - 1, scene]),
	)
	const isKnown = ({ sceneIndex, children }: OutlineNode): boolean =>
		(sceneIndex === null || scenes.has(sceneIndex)) && children.every(isKnown)
	const toItem = (node: OutlineNode, path: string, depth: number): OutlineTreeItem => {
		const scene = node.sceneIndex === null ? null : scenes.get(node.sceneIndex)!
		const children = node.children.map((child, index) => toItem(child, `${path}.${index}`, depth + 1))
		return { key: scene?.sceneId ?? `grp-${path}`, depth, title: node.title, scene, children }
	}
	if (outline.length > 0 && outline.every(isKnown)) return outline.map((node, index) => toItem(node, `${index}`, 0))

	const sceneItems = (scenes: OutlineScene[], depth: number) =>
		scenes.map((scene) => ({ key: scene.sceneId, depth, title: scene.label, scene, children: [] }))
	if (episodes.length < 2 && !episodes[0]?.title) return sceneItems(episodes[0]?.scenes ?? [], 0)
	return episodes.map(({ index, title, scenes }) => ({
		key: `ep-${index}`,
		depth: 0,
		title: title || episodeTitle(index + 1),
		scene: null,
		children: sceneItems(scenes, 1),
	}))
}

export interface SceneBreakdownRow {
	[extra: string]: unknown
	id: string
	/** The number that the user sees: "S03" for the third scene. */
	code: string
	place: string
	time: string
	chars: string[]
	desc: string
	narration: string
	dialog: string[]
}

type TimeLabel = (time: string) => string

/** What is shown of every scene. `index` is its position in the script. `colon` separates a speaker from the text. */
export function sceneFacts(scene: ParsedScene, index: number, timeLabel: TimeLabel, colon = ': ') {
	const beatsOf = (kind: string) => scene.beats.filter((beat) => beat.kind === kind)
	return {
		id: sceneId(scene.index),
		code: sceneId(index),
		place: placeOf(scene),
		time: timeLabel(scene.timeOfDay),
		chars: peopleIn(scene.characters ?? []),
		desc: scene.summary ?? '',
		narration: beatsOf('narration')
			.map(({ text }) => text)
			.join(' '),
		dialog: beatsOf('dialogue').map(({ character, text }) => (character ? character + colon + text : text)),
	}
}

export const buildSceneBreakdown = (
	script: Script,
	timeLabel: TimeLabel = (time) => TIME_OF_DAY_LABELS[time] ?? time,
): SceneBreakdownRow[] =>
	(script?.scenes ?? []).map((scene, index) => ({ ...scene.extras, ...sceneFacts(scene, index, timeLabel) }))
