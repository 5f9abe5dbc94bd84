import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { cn } from '#shared'

interface FloatingPanelProps extends ComponentProps<'div'> {
	/** The accessible name. */
	label: string
	onClose(): void
}

/** Whether the user has last used a floating panel. Key presses are then for the panel, not for the screen below. */
export const panelHasKeys = (): boolean => document.querySelector('[data-panel="active"]') !== null

/** Floats over a screen that stays usable. Key presses are for the panel until something outside is used. */
export function FloatingPanel({ label, onClose, className, ...rest }: FloatingPanelProps) {
	const panel = useRef<HTMLDivElement>(null)
	const close = useRef(onClose)
	close.current = onClose
	// Read before the effect runs, because a field inside the panel may have the focus by then.
	const [before] = useState(() => document.activeElement)

	useEffect(() => {
		const element = panel.current
		if (!element) return
		const listening = new AbortController()
		const { signal } = listening
		const follow = ({ target }: Event) => {
			// Menus and dialogs lie outside `#root`. They don't change which part of the page gets the key presses.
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
