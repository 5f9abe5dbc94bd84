import type { ComponentProps } from 'react'
import { Input, TextArea } from '../../ui'
import { useDraft } from './useDraft'

interface DraftTextProps extends Pick<ComponentProps<'input'>, 'aria-label' | 'placeholder' | 'className'> {
	stored: string
	lines?: boolean
	/** Turns the typed text into the one that is saved. By default it is trimmed. */
	tidy?(text: string): string
	onSave(text: string): void
}

const trimmed = (text: string): string => text.trim()

/** A text field that saves while the user types. In a field of one line, Enter ends the editing. */
export function DraftText({ stored, lines, tidy = trimmed, onSave, ...rest }: DraftTextProps) {
	const { draft, change, onBlur } = useDraft(stored, tidy, onSave)
	const shared = { ...rest, value: draft, onBlur }
	if (lines) return <TextArea {...shared} rows={1} onChange={({ target }) => change(target.value)} />
	return (
		<Input
			{...shared}
			onChange={({ target }) => change(target.value)}
			onKeyDown={({ key, nativeEvent, currentTarget }) => {
				if (key === 'Enter' && !nativeEvent.isComposing) currentTarget.blur()
			}}
		/>
	)
}
