import { type ReactNode, useState } from 'react'
import type { ParsedShot } from '#shared'
import { useLocale } from '../../core/locale'
import { Select } from '../../ui'
import { extraSceneFields, type SceneFieldDef } from '../sceneFields'
import { ChipListEditor } from './ChipListEditor'
import { ComposerPrompts } from './ComposerPrompts'
import { DialogueEditor } from './DialogueEditor'
import { DraftText } from './DraftText'
import { EditorRow } from './EditorRow'
import type { ShotEditorProps } from './ShotCoreEditor'

interface Row {
	id: string
	label: string
	hasValue: boolean
	editor: ReactNode
}

const NO_TAGS = { shot: [], light: [], style: [], motion: [] }
const TAG_LISTS = ['shot', 'light', 'style', 'motion'] as const

/** What some shots have: each row is there once it holds something or was asked for. */
export function ShotExtrasEditor(props: ShotEditorProps) {
	const { t } = useLocale()
	const rows = useRows(props)
	const filled = rows.filter(({ hasValue }) => hasValue).map(({ id }) => id)
	const [opened, setOpened] = useState(filled)
	// A row stays while somebody works at it, also when that leaves it empty for a moment.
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

function useRows({ shot, fields, onPatch }: ShotEditorProps): Row[] {
	const { t } = useLocale()
	const { promptTags, genPrompts, extras } = shot
	const list = (
		key: 'characters' | 'narration' | 'props',
		label: string,
		variant: 'chip' | 'line',
		hint: string,
	): Row => ({
		id: key,
		label,
		hasValue: (shot[key] ?? []).length > 0,
		editor: (
			<ChipListEditor
				label={label}
				items={shot[key] ?? []}
				placeholder={hint}
				variant={variant}
				onChange={(items) => onPatch({ [key]: items })}
			/>
		),
	})
	const text = (key: 'name' | 'promptEn' | 'promptZh', label: string, hint: string): Row => ({
		id: key,
		label,
		hasValue: Boolean(shot[key]),
		editor: (
			<EditorRow label={label}>
				<DraftText
					lines={key !== 'name'}
					aria-label={label}
					placeholder={hint}
					stored={shot[key] ?? ''}
					onSave={(text) => onPatch({ [key]: text || null })}
				/>
			</EditorRow>
		),
	})
	return [
		list('characters', t('shotEditor.characters'), 'chip', t('shotEditor.role')),
		{
			id: 'dialogue',
			label: t('shotEditor.dialogue'),
			hasValue: (shot.dialogue ?? []).length > 0,
			editor: <DialogueEditor lines={shot.dialogue ?? []} onChange={(dialogue) => onPatch({ dialogue })} />,
		},
		list('narration', t('shotEditor.narration'), 'line', t('shotEditor.narrationHint')),
		list('props', t('shotEditor.props'), 'chip', t('shotEditor.props')),
		text('name', t('shotEditor.name'), t('shotEditor.nameHint')),
		{
			id: 'promptTags',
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
		text('promptEn', 'Prompt EN', 'English prompt…'),
		text('promptZh', 'Prompt ZH', t('shotEditor.promptZhHint')),
		{
			id: 'genPrompts',
			label: 'Composer Prompt',
			hasValue: Boolean(genPrompts?.video) || Object.keys(genPrompts?.image ?? {}).length > 0,
			editor: <ComposerPrompts prompts={genPrompts ?? {}} onChange={(prompts) => onPatch({ genPrompts: prompts })} />,
		},
		// Props have a row of their own.
		...extraSceneFields(fields)
			.filter(({ key }) => key !== 'props')
			.map((field) => ({
				id: `extras.${field.key}`,
				label: field.label,
				hasValue: (extras?.[field.key] ?? []).length > 0,
				editor: (
					<ChipListEditor
						label={field.label}
						items={extras?.[field.key] ?? []}
						placeholder={field.label}
						variant={field.display === 'chips' ? 'chip' : 'line'}
						onChange={(items) => onPatch({ extras: withExtra(extras, field, items) })}
					/>
				),
			})),
	]
}

/** Without lists that hold nothing; nothing at all when none is left. */
export function withExtra(
	extras: ParsedShot['extras'],
	{ key }: Pick<SceneFieldDef, 'key'>,
	items: string[],
): ParsedShot['extras'] {
	const filled = Object.entries({ ...extras, [key]: items })
		.map(([name, list]) => [name.trim(), list.map((item) => item.trim()).filter(Boolean)] as const)
		.filter(([name, list]) => name && list.length > 0)
	return filled.length > 0 ? Object.fromEntries(filled) : null
}
