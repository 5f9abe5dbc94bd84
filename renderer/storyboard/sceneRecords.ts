import {
	type ParsedScene,
	type ParsedScript,
	type ParsedShot,
	peopleIn,
	personKey,
	type StoredShots,
	sceneFacts,
	sceneId,
	sceneShots,
	withoutVoiceNote,
} from '#shared'
import type { SceneFieldDef } from './sceneFields'

/** The values that the user has picked, by scene and field. They replace those in the `extras` of the scene. */
export type SceneFieldRoutes = Readonly<Record<string, Record<string, unknown[]> | undefined>>

/** A scene as the breakdown shows it; extra fields have their own keys. */
export interface SceneRecord extends ReturnType<typeof sceneFacts> {
	[field: string]: unknown
	epIndex: number
	heading: string
	/** The scene's text in the screenplay. Scripts of earlier releases don't have it. */
	text?: string
	shots: ParsedShot[]
}

export const buildSceneRecords = (
	script: ParsedScript | null | undefined,
	stored: StoredShots,
	routes: SceneFieldRoutes,
	{ timeLabel, colon }: { timeLabel(time: string): string; colon: string },
): SceneRecord[] =>
	(script?.scenes ?? []).map((scene, index) => {
		const id = sceneId(scene.index)
		const before = built.get(scene)
		const inputs = [stored[id], routes[id], timeLabel(scene.timeOfDay), colon, index]
		if (before?.inputs.every((input, at) => input === inputs[at])) return before.record
		const record = {
			...scene.extras,
			...routes[id],
			...sceneFacts(sceneByHand(scene, stored), index, timeLabel, colon),
			epIndex: scene.epIndex ?? 0,
			heading: scene.heading,
			text: scene.text,
			shots: sceneShots(scene, stored),
		}
		built.set(scene, { inputs, record })
		return record
	})

/**
 * The last record of each scene, used again while nothing in it has changed. So a change of one scene renders no other.
 */
const built = new WeakMap<ParsedScene, { inputs: unknown[]; record: SceneRecord }>()

const castOf = (shots: readonly ParsedShot[]): string[] => shots.flatMap(({ characters }) => characters ?? [])

/**
 * A scene with its current shots. Its characters include those that the user has added to a shot, but not those that
 * the user has removed from all shots.
 */
function sceneByHand(scene: ParsedScene, stored: StoredShots): ParsedScene {
	if (!stored[sceneId(scene.index)]) return scene
	const shots = sceneShots(scene, stored)
	const [before, now] = [castOf(scene.shots).map(personKey), castOf(shots)]
	const keysNow = now.map(personKey)
	const parsed = (scene.characters ?? []).filter((name) => {
		const key = personKey(name)
		return keysNow.includes(key) || !before.includes(key)
	})
	const known = [...before, ...parsed.map(personKey)]
	const added = now.filter((name) => !known.includes(personKey(name))).map(withoutVoiceNote)
	return { ...scene, shots, characters: [...parsed, ...peopleIn(added)] }
}

export const scenesByHand = (scenes: readonly ParsedScene[], stored: StoredShots): ParsedScene[] =>
	scenes.map((scene) => sceneByHand(scene, stored))

export function hasFieldValue(record: SceneRecord, { key }: Pick<SceneFieldDef, 'key'>): boolean {
	const value = record[key]
	return value !== undefined && value !== null && value !== '' && !(Array.isArray(value) && value.length === 0)
}

export const hasAnyFieldValue = (record: SceneRecord, fields: SceneFieldDef[]): boolean =>
	fields.some((field) => !field.hidden && hasFieldValue(record, field))
