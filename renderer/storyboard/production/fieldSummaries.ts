import type { ShotRecord } from '#shared'
import { textsOf } from '../../nodes/nodeFields'
import { type SceneFieldDef, type SceneFieldKind, sceneFieldKind } from '../sceneFields'

export interface FieldValue {
	key: string
	label: string
	value: string
}

/** What a shot says in these fields, and in those that its screenplay has invented. */
export function collectShotFieldValues(
	shot: ShotRecord,
	fields: readonly Pick<SceneFieldDef, 'key' | 'label'>[],
): FieldValue[] {
	const known = new Set(fields.map(({ key }) => key))
	const extras = Object.keys(shot.parsed.extras ?? {}).filter((key) => !known.has(key))
	return [...fields, ...extras.map((key) => ({ key, label: key }))].flatMap(({ key, label }) =>
		textsOf((shot as Record<string, unknown>)[key]).map((value) => ({ key, label, value })),
	)
}

/** "Action: runs, Mood: tense", of the fields of these kinds. */
export function summariseFieldValues(values: readonly FieldValue[], kinds: readonly SceneFieldKind[]): string {
	const groups = new Map<string, { label: string; values: Set<string> }>()
	for (const { key, label, value } of values) {
		if (!kinds.includes(sceneFieldKind(key))) continue
		const group = groups.get(key) ?? { label, values: new Set() }
		groups.set(key, group)
		group.values.add(value)
	}
	return [...groups.values()].map(({ label, values }) => `${label}: ${[...values].join(', ')}`).join(', ')
}
