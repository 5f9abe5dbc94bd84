import { useEffect, useRef, useState } from 'react'
import { Input, type InputProps } from './Input'

export interface SavedInputProps extends Omit<InputProps, 'value' | 'onChange' | 'onBlur'> {
	stored: string
	/** When the field is left, or disappears, with another text than the stored one. */
	onSave(typed: string): void
	/** What was typed as it is stored; the field shows that too. */
	read?(typed: string): string
	/** After Enter has saved. */
	onEnter?(): void
	/** Escape brings back what is stored. Else it closes the window, which saves. */
	dropsOnEscape?: boolean
}

/** A field that saves by itself, and begins anew when what is stored changes. */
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
