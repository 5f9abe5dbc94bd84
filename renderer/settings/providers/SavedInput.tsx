import { useEffect, useState } from 'react'
import { Input, type InputProps } from '../../ui'

interface SavedInputProps extends Omit<InputProps, 'value' | 'onChange' | 'onBlur'> {
	stored: string
	/** When the field is left with another text than the stored one. */
	onSave(typed: string): void
	/** After Enter has saved. */
	onEnter?(): void
}

/** A field that saves by itself, and begins anew when what is stored changes. */
export function SavedInput({ stored, onSave, onEnter, ...rest }: SavedInputProps) {
	const [typed, setTyped] = useState(stored)
	useEffect(() => setTyped(stored), [stored])
	const save = () => {
		if (typed !== stored) onSave(typed)
	}
	return (
		<Input
			{...rest}
			value={typed}
			onChange={(event) => setTyped(event.target.value)}
			onBlur={save}
			onKeyDown={(event) => {
				if (event.key !== 'Enter' || event.nativeEvent.isComposing) return
				save()
				onEnter?.()
			}}
		/>
	)
}
