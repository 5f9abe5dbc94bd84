/*
 * Edits a shot's custom fields, whose values are either a text or a list of named texts. One draft
 * holds the whole list, including the nested pairs: `PairsEditor` reports a new array, `patch`
 * puts it into its field, and `tidyFields` cleans both levels together. The type of `value` alone
 * decides which editor a field shows. Switching to the other kind starts with an empty value,
 * because nothing is converted.
 */
import type { ParsedShot } from '#shared'
import { useLocale } from '../../core/locale'
import { Chip, Input } from '../../ui'
import { removeAtIndex } from '../shotLists'
import { AddButton } from './ChipListEditor'
import { EditorRow, RemoveButton } from './EditorRow'
import { useDraft } from './useDraft'

type Entry = NonNullable<ParsedShot['customFields']>[number]
/**
 * The list form of a value, derived from the shared type so that it follows changes there.
 */
type Pairs = Exclude<Entry['value'], string>

/**
 * Keeps a pair if either side has text. A list of blank pairs becomes empty, and its length of 0
 * then lets `tidyFields` drop the field if it has no name either. The same length check works for
 * a text.
 */
const tidyPairs = (pairs: Pairs): Pairs =>
	pairs.map(({ k, v }) => ({ k: k.trim(), v: v.trim() })).filter(({ k, v }) => k || v)

/** Trims all texts, and removes empty fields. A field with only a name or only a value stays, to be filled in later. */
export const tidyFields = (entries: Entry[]): Entry[] =>
	entries
		.map(({ key, value }) => ({ key: key.trim(), value: typeof value === 'string' ? value.trim() : tidyPairs(value) }))
		.filter(({ key, value }) => key || value.length > 0)

/** Edits the fields that the user has added to a shot. Each holds a text, or a list of named texts. */
export function CustomFieldsEditor({ entries, onChange }: { entries: Entry[]; onChange(entries: Entry[]): void }) {
	const { t } = useLocale()
	const { draft, change, onBlur } = useDraft(entries, tidyFields, onChange)
	// Replaces the named properties of one field and keeps the others, so typing a name leaves the
	// value as it is. The index has to be one of the draft's, since `with` throws a RangeError
	// beyond the end.
	const patch = (index: number, changes: Partial<Entry>) => change(draft.with(index, { ...draft[index]!, ...changes }))
	return (
		<EditorRow label={t('shotEditor.custom')} onBlur={onBlur}>
			<div className="grid gap-1.5">
				{draft.map(({ key, value }, index) => (
					<div key={index} className="grid gap-1">
						<div className="flex items-center gap-1">
							<Input
								aria-label={t('shotEditor.fieldName')}
								placeholder={t('shotEditor.fieldName')}
								value={key}
								onChange={({ target }) => patch(index, { key: target.value })}
								className="min-w-0 flex-1"
							/>
							<Chip pressed={typeof value === 'string'} onClick={() => patch(index, { value: '' })}>
								{t('shotEditor.asText')}
							</Chip>
							<Chip pressed={typeof value !== 'string'} onClick={() => patch(index, { value: [] })}>
								{t('shotEditor.asObject')}
							</Chip>
							<RemoveButton label={t('shotEditor.removeField')} onClick={() => change(removeAtIndex(draft, index))} />
						</div>
						{typeof value === 'string' ? (
							<Input
								aria-label={t('shotEditor.content')}
								placeholder={t('shotEditor.content')}
								value={value}
								onChange={({ target }) => patch(index, { value: target.value })}
							/>
						) : (
							<PairsEditor pairs={value} onChange={(pairs) => patch(index, { value: pairs })} />
						)}
					</div>
				))}
				<AddButton onClick={() => change([...draft, { key: '', value: '' }])}>{t('shotEditor.addField')}</AddButton>
			</div>
		</EditorRow>
	)
}

/**
 * Has no draft of its own and stays fully controlled by the field around it. A draft here would
 * hold edits that the outer one doesn't know. Its add button sits in this inner grid, so the caret
 * goes to the name of the new pair and not to another field.
 */
function PairsEditor({ pairs, onChange }: { pairs: Pairs; onChange(pairs: Pairs): void }) {
	const { t } = useLocale()
	// Passes on the whole list with one pair changed, because the parent replaces `value` as a
	// unit.
	const patch = (index: number, changes: Partial<Pairs[number]>) =>
		onChange(pairs.with(index, { ...pairs[index]!, ...changes }))
	return (
		<div className="ml-3 grid gap-1">
			{pairs.map(({ k, v }, index) => (
				<div key={index} className="flex items-center gap-1">
					<Input
						aria-label={t('shotEditor.subKey')}
						placeholder={t('shotEditor.subKey')}
						value={k}
						onChange={({ target }) => patch(index, { k: target.value })}
						className="w-28"
					/>
					<Input
						aria-label={t('shotEditor.subValue')}
						placeholder={t('shotEditor.subValue')}
						value={v}
						onChange={({ target }) => patch(index, { v: target.value })}
						className="min-w-0 flex-1"
					/>
					<RemoveButton label={t('shotEditor.removePair')} onClick={() => onChange(removeAtIndex(pairs, index))} />
				</div>
			))}
			<AddButton onClick={() => onChange([...pairs, { k: '', v: '' }])}>{t('shotEditor.addPair')}</AddButton>
		</div>
	)
}
