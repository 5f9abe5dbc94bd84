import { type ReactNode, useEffect, useRef, useState } from 'react'

interface LazyRowProps {
	/** About as high as the row will be, in pixels. */
	height: number
	/** Whether the row is drawn at once. */
	eager?: boolean
	children: ReactNode
}

/** Rows are drawn this much before they come into sight. */
const AHEAD_PX = 300

const waiting: (() => void)[] = []
const drawNext = () => {
	// The latest row comes first, because the user may have scrolled past the earlier ones.
	waiting.pop()?.()
	if (waiting.length > 0) requestAnimationFrame(drawNext)
}

/** Draws one row a frame, so that scrolling stays smooth. */
function drawInTurn(draw: () => void): void {
	if (waiting.push(draw) === 1) requestAnimationFrame(drawNext)
}

/**
 * A row of a long list. It is drawn once it comes near the visible part, because a screenplay can have hundreds of
 * scenes. The element that scrolls has to be the parent of the row, or have `data-lazy-rows`.
 */
export function LazyRow({ height, eager = false, children }: LazyRowProps) {
	const [isNear, setNear] = useState(eager)
	const row = useRef<HTMLDivElement>(null)
	const isDrawn = isNear || eager
	useEffect(() => {
		if (isDrawn || !row.current) return
		const draw = () => setNear(true)
		const observer = new IntersectionObserver(
			(entries) => {
				const near = entries.find((entry) => entry.isIntersecting)
				if (!near) return
				observer.disconnect()
				const { boundingClientRect: box, rootBounds } = near
				const isSeen = rootBounds && box.top < rootBounds.bottom - AHEAD_PX && box.bottom > rootBounds.top + AHEAD_PX
				if (isSeen) draw()
				else drawInTurn(draw)
			},
			{
				root: row.current.closest('[data-lazy-rows]') ?? row.current.parentElement,
				rootMargin: `${AHEAD_PX}px 0px`,
			},
		)
		observer.observe(row.current)
		return () => observer.disconnect()
	}, [isDrawn])
	return (
		<div ref={row} style={isDrawn ? undefined : { height }}>
			{isDrawn && children}
		</div>
	)
}

/** A part of a `LazyRow` that is drawn in a frame of its own. */
export function InTurn({ children }: { children: ReactNode }) {
	const [isDrawn, setDrawn] = useState(false)
	useEffect(() => drawInTurn(() => setDrawn(true)), [])
	return isDrawn && children
}
