import { type RefObject, useLayoutEffect, useState } from 'react'

/** A list is drawn a little beyond what is in sight, and anew only after each such piece of the way. */
const LONGEST_PIECE_PX = 240
/** Two pieces lie beyond: a small list of films would else keep a hundred of them alive. */
const pieceOf = (height: number): number => Math.min(LONGEST_PIECE_PX, Math.ceil(height / 2) || LONGEST_PIECE_PX)

/** For scrolling lists that draw no more than is in sight: which part of their height that is. */
export function useSight(scroller: RefObject<HTMLElement | null>, content: RefObject<HTMLElement | null>) {
	const [{ width, top, height }, setSight] = useState({ width: 0, top: 0, height: 0 })

	useLayoutEffect(() => {
		const measure = () => {
			const { scrollTop = 0, clientHeight = 0 } = scroller.current ?? {}
			const width = content.current?.clientWidth ?? 0
			// Hidden now; it comes back as it was.
			if (width === 0) return
			const piece = pieceOf(clientHeight)
			const top = Math.floor(scrollTop / piece) * piece
			setSight((before) =>
				before.width === width && before.top === top && before.height === clientHeight
					? before
					: { width, top, height: clientHeight },
			)
		}
		measure()
		const observer = new ResizeObserver(measure)
		const element = scroller.current!
		observer.observe(element)
		element.addEventListener('scroll', measure, { passive: true })
		return () => {
			observer.disconnect()
			element.removeEventListener('scroll', measure)
		}
	}, [scroller, content])
	const piece = pieceOf(height)
	return { width, from: top - piece, to: top + height + 2 * piece }
}
