import type { ReactNode } from 'react'
import type { CanvasNode } from '#shared'
import { useCamera } from '../store'
import { chipMetrics } from './chipMetrics'

/** In a large group a dot of its proportions would leave no room for the name. */
const MAX_DOT_PX = 20

interface ChipFaceProps {
	node: CanvasNode
	color: string
	children: ReactNode
}

/** Far out: a dot and a name, sized for the screen and not for the canvas, like the painted chips around it. */
export function ChipFace({ node, color, children }: ChipFaceProps) {
	const zoom = useCamera((view) => view.zoom)
	const { radius, left, labelLeft, fontSize } = chipMetrics(node, zoom)
	const dot = Math.min(2 * radius, MAX_DOT_PX / zoom)
	return (
		<div className="node-box node-chip" style={{ fontSize, paddingLeft: left, gap: labelLeft - left - 2 * radius }}>
			<span className="node-dot" style={{ width: dot, height: dot, backgroundColor: color }} />
			{children}
		</div>
	)
}
