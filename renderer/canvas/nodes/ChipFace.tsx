import type { ReactNode } from 'react'
import type { CanvasNode } from '#shared'
import { useCamera } from '../store'
import { chipMetrics } from './chipMetrics'

interface ChipFaceProps {
	node: CanvasNode
	color: string
	children: ReactNode
}

/** Far out: a dot and a name, sized for the screen and not for the canvas, like the painted chips around it. */
export function ChipFace({ node, color, children }: ChipFaceProps) {
	const { radius, left, labelLeft, fontSize } = chipMetrics(
		node,
		useCamera((view) => view.zoom),
	)
	return (
		<div className="node-box node-chip" style={{ fontSize, paddingLeft: left, gap: labelLeft - left - 2 * radius }}>
			<span className="node-dot" style={{ width: 2 * radius, height: 2 * radius, backgroundColor: color }} />
			{children}
		</div>
	)
}
