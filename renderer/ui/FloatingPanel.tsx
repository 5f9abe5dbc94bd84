import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { cn } from '#shared'

interface FloatingPanelProps extends ComponentProps<'div'> {
	/** The accessible name. */
	label: string
	onClose(): void
}

/** A panel has the keys once it was touched last: the screen below leaves them to it. */
export const panelHasKeys = (): boolean => document.querySelector('[data-panel="active"]') !== null

/** Floats over a screen that people go on working in. It takes the keyboard until something beside it is touched. */
export function FloatingPanel({ label, onClose, className, ...rest }: FloatingPanelProps) {
	const panel = useRef<HTMLDivElement>(null)
	const close = useRef(onClose)
	close.current = onClose
	// By the time of the effect a field inside may have the focus.
	const [before] = useState(() => document.activeElement)

	useEffect(() => {
		const element = panel.current
		if (!element) return
		const listening = new AbortController()
		const { signal } = listening
		const follow = ({ target }: Event) => {
			// Menus and dialogs, which lie outside the page, belong to whoever opened them.
			if (!(target instanceof Element) || !target.closest('#root')) return
			element.dataset.panel = element.contains(target) ? 'active' : ''
		}
		for (const type of ['pointerdown', 'focusin']) addEventListener(type, follow, { capture: true, signal })
		const onKeyDown = (event: KeyboardEvent) => {
			if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing || !element.dataset.panel) return
			event.preventDefault()
			close.current()
		}
		addEventListener('keydown', onKeyDown, { signal })

		if (!element.contains(document.activeElement)) element.focus()
		return () => {
			listening.abort()
			if (element.dataset.panel && before instanceof HTMLElement) before.focus()
		}
	}, [before])

	return (
		<div
			{...rest}
			ref={panel}
			role="dialog"
			aria-label={label}
			tabIndex={-1}
			data-panel="active"
			className={cn(
				'surface-floating fixed z-40 flex flex-col overflow-hidden rounded-2xl outline-none [--surface-popover-alpha:97%]',
				className,
			)}
		/>
	)
}
