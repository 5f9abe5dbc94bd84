/*
 * Edits a list of texts as small inputs or as text areas, and provides the add button that the
 * other list editors share. Changes go into a draft from `useDraft`, which is given `filled` to
 * tidy the list and `onChange` to report it. The draft has to be able to hold empty texts, because
 * a new entry starts as one.
 */
import { Plus } from 'lucide-react'
import type { MouseEvent } from 'react'
import { flushSync } from 'react-dom'
import { useLocale } from '../../core/locale'
import { Button, TextArea } from '../../ui'
import { fieldClass } from '../../ui/Input'
import { removeAtIndex } from '../shotLists'
import { chipInputSize } from './chipInputSize'
import { EditorRow, RemoveButton } from './EditorRow'
import { useDraft } from './useDraft'

interface ChipListEditorProps {
	label: string
	items: string[]
	placeholder: string
	/** `chip` shows names side by side, `line` shows sentences one below the other. */
	variant: 'chip' | 'line'
	onChange(items: string[]): void
}

/**
 * Entries of spaces alone are dropped too: " Rain ", "" and "  " become just "Rain".
 */
const filled = (items: string[]): string[] => items.map((item) => item.trim()).filter(Boolean)

export function ChipListEditor({ label, items, placeholder, variant, onChange }: ChipListEditorProps) {
	const { t } = useLocale()
	const { draft, change, onBlur } = useDraft(items, filled, onChange)
	return (
		<EditorRow label={label} onBlur={onBlur}>
			<div className={variant === 'chip' ? 'flex flex-wrap items-center gap-1' : 'grid gap-1'}>
				{draft.map((item, index) => {
					const field = {
						'aria-label': label,
						placeholder,
						value: item,
						// `with` copies the array, so the draft of the current render is not
						// mutated.
						onChange: ({ target }: { target: { value: string } }) => change(draft.with(index, target.value)),
					}
					// The entries have no ids, so their position is the key. The fields take their
					// values from the draft, so the right texts show after a removal.
					return (
						<div key={index} className="flex max-w-full items-start">
							{variant === 'chip' ? (
								<input
									{...field}
									className={`${fieldClass} h-[26px] min-w-0 px-1.5 text-xs outline-none`}
									style={{ width: `calc(${chipInputSize(item || placeholder)}ch + 14px)` }}
								/>
							) : (
								<TextArea {...field} rows={1} className="flex-1" />
							)}
							<RemoveButton label={t('shotEditor.remove')} onClick={() => change(removeAtIndex(draft, index))} />
						</div>
					)
				})}
				<AddButton onClick={() => change([...draft, ''])}>{t('shotEditor.add')}</AddButton>
			</div>
		</EditorRow>
	)
}

/** Adds an entry to the list around the button, and puts the caret into the entry's first field. */
export function AddButton({ onClick, children }: { onClick(): void; children: string }) {
	const add = ({ currentTarget }: MouseEvent<HTMLElement>) => {
		const fields = () => [...currentTarget.parentElement!.querySelectorAll<HTMLElement>('input, textarea')]
		const before = fields()
		// Renders the new entry at once. Without this, the search below could run before its field
		// is in the document.
		flushSync(onClick)
		// Compares the elements with those from before instead of taking the last one, because an
		// entry may be inserted in the middle. If it has several fields, the first gets the caret.
		fields()
			.find((field) => !before.includes(field))
			?.focus()
	}
	return (
		<Button size="sm" look="quiet" onClick={add} className="w-fit text-muted-foreground">
			<Plus />
			{children}
		</Button>
	)
}
