import type { ComponentProps } from 'react'
import { Input, TextArea } from '../../ui'
import { useDraft } from './useDraft'

interface DraftTextProps extends Pick<ComponentProps<'input'>, 'aria-label' | 'placeholder' | 'className'> {
	stored: string
	lines?: boolean
	/** What is kept of it; without blanks around it unless told otherwise. */
	tidy?(text: string): string
	onSave(text: string): void
}

const trimmed = (text: string): string => text.trim()

/** A text that is saved as it is typed. Enter leaves a field of one line. */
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
