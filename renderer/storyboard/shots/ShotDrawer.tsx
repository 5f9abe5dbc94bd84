import { X } from 'lucide-react'
import { type KeyboardEvent as ReactKeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { useLocale } from '../../core/locale'
import { IconButton } from '../../ui'
import { AboveFoot } from '../generation/DrawerFoot'

/** How long the new drawer lets clicks through, so that the second half of a double click still hits the tile below. */
const DOUBLE_CLICK_MS = 400

interface ShotDrawerProps {
	onClose(): void
	children: ReactNode
}

/** A panel over the right side of the shots, in which the user works on one part of a shot. */
export function ShotDrawer({ onClose, children }: ShotDrawerProps) {
	const { t } = useLocale()
	const panel = useRef<HTMLDivElement>(null)
	const titleId = useId()
	const [takesPresses, setTakesPresses] = useState(false)
	const [before] = useState(() => document.activeElement)
	const close = useRef(onClose)
	close.current = onClose
	const closeOnEscape = (event: KeyboardEvent | ReactKeyboardEvent) => {
		// Lists opened in the drawer lie elsewhere in the DOM. They handle Escape themselves and prevent its default.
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
		/** Focuses the drawer if the focused element was removed, such as a button that gives way to a progress bar. */
		const stay = ({ target }: FocusEvent) =>
			requestAnimationFrame(() => target instanceof Node && !target.isConnected && takeFocus())
		drawer?.addEventListener('focusout', stay)
		const timer = setTimeout(() => setTakesPresses(true), DOUBLE_CLICK_MS)
		// Hears Escape outside the drawer. `onKeyDown` hears it inside, because `KeepEvents` around the storyboard may stop
		// the key before it reaches the window.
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
