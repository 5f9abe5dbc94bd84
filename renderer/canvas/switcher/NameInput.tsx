import { useRef, useState } from 'react'
import { Input } from '../../ui'

export interface NameInputProps {
	name?: string
	placeholder?: string
	onCommit(name: string): void
	/** Always the last call, after a commit too. */
	onClose(): void
}

/** Enter and leaving the field take the name over. Escape doesn't, nor does a press that closes the whole list. */
export function NameInput({ name = '', placeholder, onCommit, onClose }: NameInputProps) {
	const [text, setText] = useState(name)
	const isClosed = useRef(false)
	const close = (isKept: boolean, field: HTMLElement) => {
		if (isClosed.current) return
		isClosed.current = true
		const row = field.closest('[data-entry-id], [data-new-entry]')
		// Who presses elsewhere is there by then.
		requestAnimationFrame(() => {
			if (document.activeElement === document.body) row?.querySelector<HTMLElement>('[data-name-button]')?.focus()
		})
		const given = text.trim()
		if (isKept && given) onCommit(given)
		onClose()
	}
	return (
		<Input
			autoFocus
			aria-label={placeholder ?? name}
			placeholder={placeholder}
			value={text}
			className="h-7 flex-1"
			onFocus={(event) => event.target.select()}
			onChange={(event) => setText(event.target.value)}
			onBlur={(event) => close(!event.target.closest('[data-state="closed"]'), event.target)}
			onKeyDown={(event) => {
				event.stopPropagation()
				if (event.nativeEvent.isComposing) return
				if (event.key === 'Enter') close(true, event.currentTarget)
				if (event.key === 'Escape') {
					event.preventDefault()
					close(false, event.currentTarget)
				}
			}}
		/>
	)
}
