import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Input } from '../../ui'

export interface NameInputProps {
	name?: string
	placeholder?: string
	onCommit(name: string): void
	/** Always the last call, after a commit too. */
	onClose(): void
}

/**
 * Enter and leaving the field store the name. Escape discards it. So does a press outside the popup that holds the
 * field, because that press closes the popup.
 */
export function NameInput({ name = '', placeholder, onCommit, onClose }: NameInputProps) {
	const [text, setText] = useState(name)
	const field = useRef<HTMLInputElement>(null)
	const isClosed = useRef(false)
	const close = (isKept: boolean) => {
		if (isClosed.current) return
		isClosed.current = true
		const row = field.current?.closest('[data-entry-id], [data-new-entry]')
		// Focuses the row, unless the user has pressed something else that has the focus by then.
		requestAnimationFrame(() => {
			if (document.activeElement === document.body) row?.querySelector<HTMLElement>('[data-name-button]')?.focus()
		})
		const given = text.trim()
		if (isKept && given) onCommit(given)
		onClose()
	}

	const closingList = () => field.current?.closest('[role=dialog]')
	const cancelBeside = useEffectEvent(({ target }: Event) => {
		if (closingList()?.contains(target as Node) === false) close(false)
	})
	useEffect(() => {
		field.current?.select()
		// Listens to the press itself. The popup closes only later, and by then the field would have stored the name.
		addEventListener('pointerdown', cancelBeside, true)
		return () => removeEventListener('pointerdown', cancelBeside, true)
	}, [])

	return (
		<Input
			ref={field}
			autoFocus
			aria-label={placeholder ?? name}
			placeholder={placeholder}
			value={text}
			className="h-7 flex-1"
			onChange={(event) => setText(event.target.value)}
			onBlur={({ target }) => {
				// If only another window has come to the front, a popup stays open, and so does the field in it.
				if (document.activeElement !== target || !closingList()) close(true)
			}}
			onKeyDown={(event) => {
				event.stopPropagation()
				if (event.nativeEvent.isComposing) return
				if (event.key === 'Enter') close(true)
				if (event.key === 'Escape') {
					event.preventDefault()
					close(false)
				}
			}}
		/>
	)
}
