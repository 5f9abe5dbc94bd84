import { type RefObject, useLayoutEffect, useState } from 'react'

/** Scrolling this far always renders a list again. Items that come into sight before that are already rendered. */
const LONGEST_PIECE_PX = 240
/** At most half the list's height, so that a low list of films doesn't keep many films loaded out of sight. */
const pieceOf = (height: number): number => Math.min(LONGEST_PIECE_PX, Math.ceil(height / 2) || LONGEST_PIECE_PX)

/** The part of a scrolling list to render, in pixels from its top. That is the part in sight and a little more. */
export function useSight(scroller: RefObject<HTMLElement | null>, content: RefObject<HTMLElement | null>) {
	const [{ width, top, height }, setSight] = useState({ width: 0, top: 0, height: 0 })

	useLayoutEffect(() => {
		const measure = () => {
			const { scrollTop = 0, clientHeight = 0 } = scroller.current ?? {}
			const width = content.current?.clientWidth ?? 0
			// The list is hidden. It keeps its last values, so that it looks the same when it is shown again.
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
