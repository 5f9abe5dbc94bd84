import type { SyntheticEvent } from 'react'
import { keepPlainKeys, useTypedText } from '../../ui'

interface InlineEditorProps {
	value: string
	placeholder?: string
	onCommit(text: string): void
	onClose(): void
}

const stop = (event: SyntheticEvent) => event.stopPropagation()

/**
 * A text field on the board. Enter or leaving the field keeps the text, Escape drops it. Typed keys don't reach the
 * canvas.
 */
export function InlineEditor({ value, placeholder, onCommit, onClose }: InlineEditorProps) {
	const { save, note } = useTypedText(value, onCommit)
	return (
		<input
			autoFocus
			className="inline-editor"
			defaultValue={value}
			placeholder={placeholder}
			aria-label={placeholder}
			onFocus={(event) => event.target.select()}
			onChange={(event) => note(event.target.value)}
			onBlur={() => {
				save()
				onClose()
			}}
			onKeyDown={(event) => {
				keepPlainKeys(event)
				if (event.nativeEvent.isComposing) return
				if (event.key === 'Escape') note(undefined)
				// Enter only leaves the field, because `onBlur` then saves the text.
				if (event.key === 'Escape' || event.key === 'Enter') event.currentTarget.blur()
			}}
			onPointerDown={stop}
			onClick={stop}
			onDoubleClick={stop}
		/>
	)
}
