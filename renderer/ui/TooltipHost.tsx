/*
 * Shows one tip at a time for whichever element carries `data-tooltip`, using listeners on the
 * document instead of one per element. Pointer and focus events lead to `aim`, which remembers the
 * target and starts a timer; `show` then puts that target into state, and the host draws the tip
 * and places it. The text is read from the element's data attributes during rendering.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'

const DELAY_MS = 450
/** For this long after a tip was hidden, the next one appears without delay. */
const STILL_WARM_MS = 300
const GAP_PX = 6
const EDGE_PX = 8

export function TooltipHost() {
	const anchor = useTooltipAnchor()
	const tip = useRef<HTMLDivElement>(null)

	// The tip must be in the page before it can be measured. A layout effect moves it before the
	// browser paints, so it doesn't flash in the top left corner.
	useLayoutEffect(() => {
		if (anchor && tip.current) place(tip.current, anchor.getBoundingClientRect())
	}, [anchor])

	if (!anchor) return null
	const { tooltip, tooltipKeys } = anchor.dataset
	return createPortal(
		<div
			ref={tip}
			role="tooltip"
			className="surface-floating pointer-events-none fixed top-0 left-0 z-[70] flex max-w-72 animate-fade-in items-center gap-2 rounded-md px-2 py-1 text-xs shadow-md"
		>
			{tooltip}
			{tooltipKeys && <kbd className="shrink-0 font-sans text-muted-foreground">{tooltipKeys}</kbd>}
		</div>,
		document.body,
	)
}

/**
 * Prefers the place above the target, and goes below when that would come too near the window's
 * edge. For a tip 24px high and a target from 20 to 48, above is 20 - 6 - 24 = -10, less than 8,
 * so the top becomes 48 + 6 = 54. The left edge is applied last, so it wins when the tip doesn't
 * fit.
 */
function place(tip: HTMLElement, target: DOMRect): void {
	const { offsetWidth: width, offsetHeight: height } = tip
	const above = target.top - GAP_PX - height
	const top = above >= EDGE_PX ? above : target.bottom + GAP_PX
	const left = Math.min(target.left + (target.width - width) / 2, innerWidth - EDGE_PX - width)
	tip.style.translate = `${Math.round(Math.max(EDGE_PX, left))}px ${Math.round(top)}px`
}

const markedAt = (element: Element | undefined): HTMLElement | undefined =>
	element?.closest?.<HTMLElement>('[data-tooltip]') ?? undefined

const LINE = '[data-tooltip-below]'

/** The element under the pointer, ignoring lines that run across other elements, such as the wires of the canvas. */
function pointedAt({ target, clientX, clientY }: PointerEvent): Element | undefined {
	const element = target as Element | null
	if (!element?.matches?.(LINE)) return element ?? undefined
	return document.elementsFromPoint(clientX, clientY).find((below) => !below.matches(LINE))
}

/** The element with a `data-tooltip` that the pointer rests on or the keyboard has focused. */
function useTooltipAnchor(): HTMLElement | undefined {
	const [shown, setShown] = useState<HTMLElement>()

	useEffect(() => {
		const listening = new AbortController()
		const listen = (type: string, listener: (event: Event) => void) =>
			document.addEventListener(type, listener, { capture: true, signal: listening.signal })
		let target: HTMLElement | undefined
		let timer = 0
		let isShown = false
		// Makes the first tip wait the full delay, since no time is within the warm period of
		// minus infinity.
		let hiddenAt = Number.NEGATIVE_INFINITY

		const show = () => {
			isShown = true
			setShown(target)
		}
		const aim = (next: HTMLElement | undefined, delayMs: number) => {
			// Moving between the children of one marked element must not restart the timer or hide
			// the tip.
			if (next === target) return
			clearTimeout(timer)
			target = next
			if (isShown) hiddenAt = performance.now()
			isShown = false
			setShown(undefined)
			// Going straight from a visible tip to another target gives a difference of 0, so the
			// next tip skips the 450 ms.
			if (next) timer = window.setTimeout(show, performance.now() - hiddenAt < STILL_WARM_MS ? 0 : delayMs)
		}
		const hide = () => aim(undefined, 0)

		let pointed: Element | undefined
		const point = (event: Event) => {
			const element = pointedAt(event as PointerEvent)
			if ((event as PointerEvent).pointerType === 'touch' || element === pointed) return
			// Kept when a press or Escape hides the tip, so that it doesn't return while the
			// pointer stays on the same element.
			pointed = element
			aim(markedAt(element), DELAY_MS)
		}
		listen('pointerover', point)
		// While the pointer moves along a wire, `pointerover` doesn't fire for the elements below the wire.
		listen('pointermove', point)
		listen('focusin', ({ target }) => {
			if ((target as Element).matches(':focus-visible')) aim(markedAt(target as Element), 0)
		})
		listen('keydown', (event) => {
			if ((event as KeyboardEvent).key === 'Escape') hide()
		})
		for (const type of ['focusout', 'pointerdown', 'scroll', 'wheel']) listen(type, hide)
		const leave = () => {
			pointed = undefined
			hide()
		}
		// On the root element this fires when the pointer leaves the page. A capturing listener on
		// the document would also hear it for elements inside.
		document.documentElement.addEventListener('pointerleave', leave, { signal: listening.signal })
		return () => {
			listening.abort()
			clearTimeout(timer)
		}
	}, [])

	return shown
}
