/*
 * Draws the rectangle between the marquee's two points, whichever way it was dragged: from (50,
 * 80) to (20, 100), the corner is (20, 80) and the size 30 by 20.
 */
import { useView } from '../store'

export function Marquee() {
	const marquee = useView((view) => view.marquee)
	if (!marquee) return null
	const { start, end } = marquee
	const [x, y] = [Math.min(start.x, end.x), Math.min(start.y, end.y)]
	return (
		<div
			className="marquee"
			style={{
				transform: `translate(${x}px, ${y}px)`,
				width: Math.abs(end.x - start.x),
				height: Math.abs(end.y - start.y),
			}}
		/>
	)
}
