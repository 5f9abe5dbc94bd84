import type { ShotFact, ShotRecord } from '#shared'
import { textsOf } from '../../nodes/nodeFields'
import { type SceneFieldDef, type SceneFieldKind, sceneFieldKind } from '../sceneFields'

export interface FieldValue {
	key: string
	label: string
	value: string
}

/** The values that a shot has in these fields, and in its own extra fields. */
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

/** The fields of these kinds, each with its different values. */
export function factsOf(values: readonly FieldValue[], kinds: readonly SceneFieldKind[]): ShotFact[] {
	const facts = new Map<string, ShotFact>()
	for (const { key, label, value } of values) {
		if (!kinds.includes(sceneFieldKind(key))) continue
		const known = facts.get(key)?.values ?? []
		if (!known.includes(value)) facts.set(key, { label, values: [...known, value] })
	}
	return [...facts.values()]
}
