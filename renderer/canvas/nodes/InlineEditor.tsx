import { type SyntheticEvent, useEffect, useRef } from 'react'
import { keepPlainKeys } from '../../ui'

interface InlineEditorProps {
	value: string
	placeholder?: string
	onCommit(text: string): void
	onClose(): void
}

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** A text field on the board. Enter and leaving it keep the text, Escape does not; the canvas hears nothing typed. */
export function InlineEditor({ value, placeholder, onCommit, onClose }: InlineEditorProps) {
	/** What is still to be kept. */
	const typed = useRef<string>(undefined)
	const keep = () => {
		const text = typed.current
		typed.current = undefined
		if (text !== undefined && text !== value) onCommit(text)
	}
	const latestKeep = useRef(keep)
	latestKeep.current = keep
	// A click on the canvas deselects the node. The field then disappears without a `blur` event.
	useEffect(() => () => latestKeep.current(), [])

	return (
		<input
			autoFocus
			className="inline-editor"
			defaultValue={value}
			placeholder={placeholder}
			aria-label={placeholder}
			spellCheck={false}
			onFocus={(event) => event.target.select()}
			onChange={(event) => {
				typed.current = event.target.value
			}}
			onBlur={() => {
				keep()
				onClose()
			}}
			onKeyDown={(event) => {
				keepPlainKeys(event)
				if (event.nativeEvent.isComposing) return
				if (event.key === 'Escape') typed.current = undefined
				// Leaving the field is the one road out, so nothing is kept twice.
				if (event.key === 'Escape' || event.key === 'Enter') event.currentTarget.blur()
			}}
			onPointerDown={stop}
			onClick={stop}
			onDoubleClick={stop}
		/>
	)
}
