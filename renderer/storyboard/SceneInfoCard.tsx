/*
 * Turns the filled fields of a scene into labelled rows under theme headings. `SceneInfoCard`
 * filters and groups the fields, `SceneFieldRow` draws the icon and label, and the field's
 * `display` picks the component that draws the value. A field that can be routed gets an `onRoute`
 * callback, which the chips call with their own text.
 */
import type { ComponentType } from 'react'
import { type TextKey, useLocale } from '../core/locale'
import { Badge, Chip } from '../ui'
import { canRoute, routeValue } from './routeValue'
import type { SceneFieldDef } from './sceneFields'
import { hasFieldValue, type SceneRecord } from './sceneRecords'

/**
 * The order here is the order on screen. A key belongs in one group only, or its field would be
 * shown twice.
 */
const SCENE_FIELD_GROUPS: { label: TextKey; keys: string[] }[] = [
	{ label: 'breakdown.group.scene', keys: ['place', 'desc', 'mood'] },
	{ label: 'breakdown.group.people', keys: ['chars', 'dialog', 'narration'] },
	{ label: 'breakdown.group.media', keys: ['costume', 'props', 'action', 'sfx', 'vfx'] },
]
/**
 * Tells which fields are left for the "other" group, so a new field shows up there until its key
 * is added above.
 */
const GROUPED = new Set(SCENE_FIELD_GROUPS.flatMap(({ keys }) => keys))

interface SceneInfoCardProps {
	nodeId: string
	record: SceneRecord
	fields: SceneFieldDef[]
}

/** The fields of a scene, grouped by theme. */
export function SceneInfoCard({ nodeId, record, fields }: SceneInfoCardProps) {
	const { t } = useLocale()
	// Hidden and empty fields go first, so that the groups below can be judged by their length.
	const shown = fields.filter((field) => !field.hidden && hasFieldValue(record, field))
	// For example, filled `place`, `sfx` and a key that no group lists give the groups scene,
	// media and other, while people is dropped for being empty.
	const groups = [
		...SCENE_FIELD_GROUPS.map(({ label, keys }) => ({ label, fields: shown.filter(({ key }) => keys.includes(key)) })),
		{ label: 'breakdown.group.other' as const, fields: shown.filter(({ key }) => !GROUPED.has(key)) },
	].filter((group) => group.fields.length > 0)
	// Without this, a scene with no filled field would show an empty grey box.
	if (groups.length === 0) return null
	return (
		<div className="mt-2 select-text space-y-2 rounded-md bg-muted/60 p-2.5">
			{groups.map((group) => (
				<div key={group.label} className="space-y-1">
					<h4 className="border-b border-dashed pb-0.5 font-medium text-muted-foreground text-xs uppercase">
						{t(group.label)}
					</h4>
					{group.fields.map((field) => (
						<SceneFieldRow
							key={field.key}
							field={field}
							value={record[field.key]}
							onRoute={canRoute(field) ? (value) => routeValue({ nodeId, scene: record.id, field, value }) : undefined}
						/>
					))}
				</div>
			))}
		</div>
	)
}

interface SceneFieldRowProps {
	field: SceneFieldDef
	value: unknown
	/** Shows the value among the entities. `undefined` for fields that don't offer this. */
	onRoute?(value: string): void
}

/**
 * Lets a single value and a list take the same path: 'rain' becomes ['rain'].
 */
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value])

/**
 * The `Record` type makes the compiler ask for an entry for each `display`. The entries are
 * rendered as components and not called as functions, which is why `quote` may use a hook.
 */
const DISPLAYS: Record<SceneFieldDef['display'], ComponentType<SceneFieldRowProps>> = {
	text: ({ value }) => String(value),
	quote: ({ value }) => <i>{useLocale().t('storyboard.quoted', { text: String(value) })}</i>,
	chips: Chips,
	// The index is the key because the same line can be spoken twice.
	dialog: ({ value }) =>
		listOf(value).map((line, index) => (
			<p key={index} className="border-l-2 pl-2">
				{String(line)}
			</p>
		)),
}

/**
 * The text of a chip is also its key, so duplicates are removed first: ['Anna', 'Anna', 'Ben']
 * gives two chips. Without `onRoute` they are plain badges that can't be pressed.
 */
function Chips({ field: { routeTo }, value, onRoute }: SceneFieldRowProps) {
	const { t } = useLocale()
	return (
		<div className="flex flex-wrap gap-1">
			{[...new Set(listOf(value).map(String))].map((chip) =>
				onRoute ? (
					<Chip
						key={chip}
						size="sm"
						pressed={false}
						tooltip={t('breakdown.sendTo', { target: t(`routeTarget.${routeTo}` as TextKey) })}
						onClick={() => onRoute(chip)}
					>
						{chip}
					</Chip>
				) : (
					<Badge key={chip}>{chip}</Badge>
				),
			)}
		</div>
	)
}

function SceneFieldRow(props: SceneFieldRowProps) {
	const { label, display, color, icon: Icon } = props.field
	const Display = DISPLAYS[display]
	return (
		<div className="flex gap-2">
			<span className="flex w-24 shrink-0 items-center gap-1 self-start text-muted-foreground text-xs leading-5">
				<Icon className="size-3.5" style={{ color }} />
				{label}
			</span>
			<div className="min-w-0 flex-1">
				<Display {...props} />
			</div>
		</div>
	)
}
