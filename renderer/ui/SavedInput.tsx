import { useEffect, useRef, useState } from 'react'
import { Input, type InputProps } from './Input'

export interface SavedInputProps extends Omit<InputProps, 'value' | 'onChange' | 'onBlur'> {
	stored: string
	/** Called with a changed text after Enter, and when the field is left or disappears. */
	onSave(typed: string): void
	/** Turns the typed text into the text to store, which the field then shows too. */
	read?(typed: string): string
	/** After Enter has saved. */
	onEnter?(): void
	/** Escape restores the stored text, instead of closing the settings window, which would save the typed text. */
	dropsOnEscape?: boolean
}

/** A field that saves by itself. When the stored text changes, the field shows that instead of what was typed. */
export function SavedInput({
	stored,
	onSave,
	read = (typed) => typed,
	onEnter,
	dropsOnEscape,
	...rest
}: SavedInputProps) {
	const [typed, setTyped] = useState(stored)
	const sent = useRef(stored)
	useEffect(() => {
		sent.current = stored
		setTyped(stored)
	}, [stored])

	const save = () => {
		const next = read(typed)
		setTyped(next)
		sent.current = next
		if (next !== stored) onSave(next)
	}
	const saveUnsent = useRef(save)
	useEffect(() => {
		saveUnsent.current = () => typed !== sent.current && save()
	})
	useEffect(() => () => saveUnsent.current(), [])

	return (
		<Input
			{...rest}
			value={typed}
			onChange={(event) => setTyped(event.target.value)}
			onBlur={() => saveUnsent.current()}
			onKeyDown={(event) => {
				if (event.nativeEvent.isComposing) return
				if (event.key === 'Enter') {
					save()
					onEnter?.()
				}
				if (event.key !== 'Escape' || !dropsOnEscape || typed === stored) return
				event.preventDefault()
				setTyped(stored)
			}}
		/>
	)
}
