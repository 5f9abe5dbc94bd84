/*
 * Edits the spoken lines of a shot, each with an optional speaker and a text. Typing, adding and
 * removing change a draft, and `tidy` is what `useDraft` gets to clean it. A missing speaker is
 * `null` in the data but an empty text in the input, and `tidy` turns blank names back into
 * `null`.
 */
import type { ParsedShot } from '#shared'
import { useLocale } from '../../core/locale'
import { Input, TextArea } from '../../ui'
import { removeAtIndex } from '../shotLists'
import { AddButton } from './ChipListEditor'
import { EditorRow, RemoveButton } from './EditorRow'
import { useDraft } from './useDraft'

type Lines = ParsedShot['dialogue']

/** Trims all texts, and removes lines that have neither a speaker nor a text. */
const tidy = (lines: Lines): Lines =>
	lines
		.map(({ character, text }) => ({ character: character?.trim() || null, text: text.trim() }))
		.filter(({ character, text }) => character || text)

export function DialogueEditor({ lines, onChange }: { lines: Lines; onChange(lines: Lines): void }) {
	const { t } = useLocale()
	// For example, a speaker of two spaces with the text " Run! " is tidied to `null` and "Run!".
	// A line just added has neither, so tidying removes it unless something was typed.
	const { draft, change, onBlur } = useDraft(lines, tidy, onChange)
	// Changes one side of a line and keeps the other, in a copy of the draft.
	const patch = (index: number, changes: Partial<Lines[number]>) =>
		change(draft.with(index, { ...draft[index]!, ...changes }))
	return (
		<EditorRow label={t('shotEditor.dialogue')} onBlur={onBlur}>
			<div className="grid gap-1">
				{draft.map(({ character, text }, index) => (
					<div key={index} className="flex items-start gap-1">
						<Input
							aria-label={t('shotEditor.role')}
							placeholder={t('shotEditor.role')}
							value={character ?? ''}
							onChange={({ target }) => patch(index, { character: target.value })}
							className="w-24"
						/>
						<TextArea
							aria-label={t('shotEditor.line')}
							placeholder={t('shotEditor.line')}
							rows={1}
							value={text}
							onChange={({ target }) => patch(index, { text: target.value })}
							className="flex-1"
						/>
						<RemoveButton label={t('shotEditor.remove')} onClick={() => change(removeAtIndex(draft, index))} />
					</div>
				))}
				<AddButton onClick={() => change([...draft, { character: null, text: '' }])}>
					{t('shotEditor.addDialogue')}
				</AddButton>
			</div>
		</EditorRow>
	)
}
