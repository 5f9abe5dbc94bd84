/*
 * Builds one list of rows for the optional fields of a shot and shows those that are open, while a
 * select offers the rest. `useRows` decides for each field which editor it gets and whether it
 * holds a value. `ShotExtrasEditor` keeps only the ids of the open rows as state, and the values
 * stay in the shot. Changes leave through `onPatch`, and those to extra scene fields first pass
 * `withExtra`, which drops what is empty.
 */
import { type ReactNode, useState } from 'react'
import { type ParsedShot, SHOT_FIELDS, type ShotField, type ShotRow, shotRowOf } from '#shared'
import { useLocale } from '../../core/locale'
import { textsOf } from '../../nodes/nodeFields'
import { Select } from '../../ui'
import { extraSceneFields, type SceneFieldDef } from '../sceneFields'
import { ChipListEditor } from './ChipListEditor'
import { ComposerPrompts } from './ComposerPrompts'
import { DialogueEditor } from './DialogueEditor'
import { DraftText } from './DraftText'
import { EditorRow } from './EditorRow'
import type { ShotEditorProps } from './ShotCoreEditor'

/**
 * `hasValue` opens a row by itself. A row without a value is listed in the select by its `label`
 * until the user picks it.
 */
interface Row {
	id: string
	label: string
	hasValue: boolean
	editor: ReactNode
}

/**
 * Fills in the lists that a shot lacks, since a patch replaces `promptTags` as a whole. If a shot
 * has no tags and "rim" is added to `light`, the patch holds `light: ['rim']` and three empty
 * lists.
 */
const NO_TAGS = { shot: [], light: [], style: [], motion: [] }
const TAG_LISTS = ['shot', 'light', 'style', 'motion'] as const

/** Edits the fields that only some shots have. A row is shown once it has a value or the user has added it. */
export function ShotExtrasEditor(props: ShotEditorProps) {
	const { t } = useLocale()
	const rows = useRows(props)
	const filled = rows.filter(({ hasValue }) => hasValue).map(({ id }) => id)
	// Starts with the rows that have values. When a value arrives later, the state is set during
	// rendering, and React renders again at once. This can't loop, because the new list contains
	// each filled id and the condition is then false.
	const [opened, setOpened] = useState(filled)
	// Rows are only added to `opened`, so a row stays when the user empties it.
	if (filled.some((id) => !opened.includes(id))) setOpened([...new Set([...opened, ...filled])])
	const hidden = rows.filter(({ id }) => !opened.includes(id))
	return (
		<>
			{rows.map(({ id, editor }) => opened.includes(id) && <div key={id}>{editor}</div>)}
			{hidden.length > 0 && (
				<Select
					label={t('shotEditor.addRow')}
					placeholder={t('shotEditor.addRow')}
					value={undefined}
					options={hidden.map(({ id, label }) => ({ value: id, label }))}
					onChange={(id) => setOpened([...opened, id])}
					className="w-32"
				/>
			)}
		</>
	)
}

/**
 * Returns the rows in display order: first those of `SHOT_FIELDS`, then the extra scene fields.
 * The ids of the latter start with `extras.`, which keeps a scene field from sharing an id with a
 * shot field of the same name.
 */
function useRows({ shot, fields, onPatch }: ShotEditorProps): Row[] {
	const { t, locale } = useLocale()
	const { promptTags, genPrompts, extras } = shot
	// Fields whose editors are more than a text or a plain list of texts. `rowOf` looks here only
	// if `shotRowOf` has no row for the field.
	const own: Partial<Record<ShotField, Omit<Row, 'id'>>> = {
		dialogue: {
			label: t('shotEditor.dialogue'),
			hasValue: (shot.dialogue ?? []).length > 0,
			editor: <DialogueEditor lines={shot.dialogue ?? []} onChange={(dialogue) => onPatch({ dialogue })} />,
		},
		promptTags: {
			label: t('shotEditor.promptTags'),
			hasValue: TAG_LISTS.some((name) => promptTags?.[name]?.length),
			editor: (
				<EditorRow label={t('shotEditor.promptTags')}>
					<div className="grid gap-1">
						{TAG_LISTS.map((name) => (
							<ChipListEditor
								key={name}
								label={name}
								items={promptTags?.[name] ?? []}
								placeholder={name}
								variant="chip"
								onChange={(items) => onPatch({ promptTags: { ...NO_TAGS, ...promptTags, [name]: items } })}
							/>
						))}
					</div>
				</EditorRow>
			),
		},
		genPrompts: {
			label: 'Composer Prompt',
			hasValue: Boolean(genPrompts?.video) || Object.keys(genPrompts?.image ?? {}).length > 0,
			editor: <ComposerPrompts prompts={genPrompts ?? {}} onChange={(prompts) => onPatch({ genPrompts: prompts })} />,
		},
	}
	// Labels and hints are pairs, and any locale other than `zh-CN` gets the second text.
	const inLocale = ([zh, en]: ShotRow['label']) => (locale === 'zh-CN' ? zh : en)
	// Answers a list so that `flatMap` can drop a field that has neither a general row nor an
	// entry in `own`.
	const rowOf = (field: ShotField): Row[] => {
		const row = shotRowOf(field)
		if (!row) return own[field] ? [{ id: field, ...own[field] }] : []
		const [label, hint] = [inLocale(row.label), inLocale(row.hint)]
		const value = (shot as Partial<Record<string, unknown>>)[field]
		const patch = (value: unknown) => onPatch({ [field]: value })
		const editor = <TextsEditor as={row.as} label={label} hint={hint} value={value} onChange={patch} />
		// An empty array is truthy, so lists are judged by their length. Without that, a shot with
		// an empty list would open the row.
		return [{ id: field, label, hasValue: Array.isArray(value) ? value.length > 0 : Boolean(value), editor }]
	}
	return [
		...SHOT_FIELDS.flatMap(rowOf),
		// `SHOT_FIELDS` already has a row for props.
		...extraSceneFields(fields)
			.filter(({ key }) => key !== 'props')
			.map((field) => ({
				id: `extras.${field.key}`,
				label: field.label,
				hasValue: textsOf(extras?.[field.key]).length > 0,
				editor: (
					<ChipListEditor
						label={field.label}
						items={textsOf(extras?.[field.key])}
						placeholder={field.label}
						variant={field.display === 'chips' ? 'chip' : 'line'}
						onChange={(items) => onPatch({ extras: withExtra(extras, field, items) })}
					/>
				),
			})),
	]
}

interface TextsEditorProps extends Pick<ShotRow, 'as'> {
	label: string
	hint: string
	/** A text, or a list of texts. */
	value: unknown
	/**
	 * Gets a list from the chip editor, and a text or `null` from the text field.
	 */
	onChange(value: string[] | string | null): void
}

/**
 * Picks the editor by `as`: names become chips, sentences become lines, and anything else is a
 * single text, with a larger field for a paragraph. An emptied text is saved as `null`. A stored
 * value that isn't a string shows as an empty field.
 */
function TextsEditor({ as, label, hint, value, onChange }: TextsEditorProps) {
	if (as === 'names' || as === 'sentences') {
		const variant = as === 'names' ? 'chip' : 'line'
		return (
			<ChipListEditor label={label} items={textsOf(value)} placeholder={hint} variant={variant} onChange={onChange} />
		)
	}
	return (
		<EditorRow label={label}>
			<DraftText
				lines={as === 'paragraph'}
				aria-label={label}
				placeholder={hint}
				stored={typeof value === 'string' ? value : ''}
				onSave={(text) => onChange(text || null)}
			/>
		</EditorRow>
	)
}

/** Sets an extra field of a shot. Leaves out fields whose list is empty, and answers `null` when no field is left. */
export function withExtra(
	extras: ParsedShot['extras'],
	{ key }: Pick<SceneFieldDef, 'key'>,
	items: string[],
): ParsedShot['extras'] {
	// The new list replaces the old one under the same key before everything is tidied. For `{
	// mood: ['dark'], '': ['x'] }` with `[' ']` for `mood`, the list of `mood` becomes empty and
	// the other name is blank, so both go and the result is `null`. Values that aren't lists, such
	// as a `reviewStatus` of "approved", pass through unchanged.
	const filled = Object.entries({ ...extras, [key]: items })
		.map(([name, value]) => [name.trim(), Array.isArray(value) ? trimmed(value) : value] as const)
		.filter(([name, value]) => name && !(Array.isArray(value) && value.length === 0))
	return filled.length > 0 ? Object.fromEntries(filled) : null
}

/**
 * Drops texts that are blank after trimming and keeps entries that aren't strings.
 */
const trimmed = (values: unknown[]): unknown[] =>
	values.map((value) => (typeof value === 'string' ? value.trim() : value)).filter((value) => value !== '')
