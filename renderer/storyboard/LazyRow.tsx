import { type ReactNode, useEffect, useRef, useState } from 'react'

interface LazyRowProps {
	/** About as high as the row will be, in pixels. */
	height: number
	/** Drawn at once. */
	eager?: boolean
	children: ReactNode
}

/** A row of a long list, drawn once it comes near the part that is seen: a screenplay has hundreds of scenes. */
export function LazyRow({ height, eager = false, children }: LazyRowProps) {
	const [isNear, setNear] = useState(eager)
	const row = useRef<HTMLDivElement>(null)
	const isDrawn = isNear || eager
	useEffect(() => {
		if (isDrawn || !row.current) return
		const observer = new IntersectionObserver(
			(entries) => entries.some((entry) => entry.isIntersecting) && setNear(true),
			{
				root: row.current.parentElement,
				rootMargin: '300px 0px',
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
