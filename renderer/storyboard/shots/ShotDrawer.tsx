import { X } from 'lucide-react'
import { type KeyboardEvent as ReactKeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { useLocale } from '../../core/locale'
import { IconButton } from '../../ui'
import { AboveFoot } from '../generation/DrawerFoot'

/** The second half of a double click still goes to the tile that the first half has hit. */
const DOUBLE_CLICK_MS = 400

interface ShotDrawerProps {
	onClose(): void
	children: ReactNode
}

/** Lies over the shots at their right edge, for whoever works at one part of a shot. */
export function ShotDrawer({ onClose, children }: ShotDrawerProps) {
	const { t } = useLocale()
	const panel = useRef<HTMLDivElement>(null)
	const titleId = useId()
	const [takesPresses, setTakesPresses] = useState(false)
	const [before] = useState(() => document.activeElement)
	const close = useRef(onClose)
	close.current = onClose
	const closeOnEscape = (event: KeyboardEvent | ReactKeyboardEvent) => {
		// A list that is open in here lies elsewhere in the page, and takes the key for itself.
		const { isComposing } = 'nativeEvent' in event ? event.nativeEvent : event
		const isFromElsewhere = !panel.current?.contains(event.target as Node)
		if (event.key !== 'Escape' || isComposing || (event.defaultPrevented && isFromElsewhere)) return
		event.preventDefault()
		close.current()
	}

	// biome-ignore lint/correctness/useExhaustiveDependencies: what the listener calls is always the latest
	useEffect(() => {
		const drawer = panel.current
		const takeFocus = () => drawer?.focus({ preventScroll: true })
		takeFocus()
		/** A button that gives way to what it has begun leaves the keyboard here. */
		const stay = ({ target }: FocusEvent) =>
			requestAnimationFrame(() => target instanceof Node && !target.isConnected && takeFocus())
		drawer?.addEventListener('focusout', stay)
		const timer = setTimeout(() => setTakesPresses(true), DOUBLE_CLICK_MS)
		// From anywhere else; the board keeps the keys that are pressed in it to itself.
		addEventListener('keydown', closeOnEscape)
		return () => {
			clearTimeout(timer)
			removeEventListener('keydown', closeOnEscape)
			if (before instanceof HTMLElement) before.focus({ preventScroll: true })
		}
	}, [])

	return (
		<div className="absolute inset-0 z-10 overflow-hidden" style={{ pointerEvents: takesPresses ? 'auto' : 'none' }}>
			<button
				type="button"
				aria-label={t('common.close')}
				tabIndex={-1}
				onClick={onClose}
				className="absolute inset-0 animate-fade-in rounded-md bg-black/10"
			/>
			{/* biome-ignore lint/a11y/useSemanticElements: a fieldset has a layout of its own */}
			<div
				ref={panel}
				role="group"
				aria-labelledby={titleId}
				data-takes-escape
				tabIndex={-1}
				onKeyDown={closeOnEscape}
				className="absolute inset-y-0 right-0 flex w-[min(92vw,384px)] max-w-full flex-col rounded-lg border bg-popover text-popover-foreground shadow-lg focus-visible:-outline-offset-2"
			>
				<div className="flex items-center justify-between border-b py-1.5 pr-1.5 pl-3">
					<h3 id={titleId} className="font-semibold">
						{t('shotsPane.details')}
					</h3>
					<IconButton size="sm" label={t('common.close')} shortcut="Esc" onClick={onClose}>
						<X />
					</IconButton>
				</div>
				<AboveFoot>{children}</AboveFoot>
			</div>
		</div>
	)
}
