import {
	type ParsedScene,
	type ParsedScript,
	type ParsedShot,
	type StoredShots,
	sceneFacts,
	sceneId,
	sceneShots,
} from '#shared'
import type { SceneFieldDef } from './sceneFields'

/** By scene and field: what people have put in place of what was parsed. */
export type SceneFieldRoutes = Readonly<Record<string, Record<string, unknown[]> | undefined>>

/** A scene as the breakdown shows it; extra fields have their own keys. */
export interface SceneRecord extends ReturnType<typeof sceneFacts> {
	[field: string]: unknown
	epIndex: number
	heading: string
	/** What the screenplay says; scripts of earlier releases don't hold it. */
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
			...sceneFacts(scene, index, timeLabel, colon),
			epIndex: scene.epIndex ?? 0,
			heading: scene.heading,
			text: scene.text,
			shots: sceneShots(scene, stored),
		}
		built.set(scene, { inputs, record })
		return record
	})

/** The same record as long as nothing in it has changed: a change of one scene draws no other one anew. */
const built = new WeakMap<ParsedScene, { inputs: unknown[]; record: SceneRecord }>()

const castOf = (shots: readonly ParsedShot[]): string[] => shots.flatMap(({ characters }) => characters ?? [])

/** Scenes as people have left them: with their present shots, and without whom they have taken out of all of these. */
export const scenesByHand = (scenes: readonly ParsedScene[], stored: StoredShots): ParsedScene[] =>
	scenes.map((scene) => {
		if (!stored[sceneId(scene.index)]) return scene
		const shots = sceneShots(scene, stored)
		const [before, now] = [castOf(scene.shots), castOf(shots)]
		const characters = (scene.characters ?? []).filter((name) => now.includes(name) || !before.includes(name))
		return { ...scene, shots, characters }
	})

export function hasFieldValue(record: SceneRecord, { key }: Pick<SceneFieldDef, 'key'>): boolean {
	const value = record[key]
	return value !== undefined && value !== null && value !== '' && !(Array.isArray(value) && value.length === 0)
}

export const hasAnyFieldValue = (record: SceneRecord, fields: SceneFieldDef[]): boolean =>
	fields.some((field) => !field.hidden && hasFieldValue(record, field))
