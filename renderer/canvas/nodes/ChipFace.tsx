import type { ReactNode } from 'react'
import type { CanvasNode } from '#shared'
import { useCamera } from '../store'
import { chipMetrics } from './chipMetrics'

/** The largest size of the dot. In a large group, a larger one would leave no room for the name. */
const MAX_DOT_PX = 20

interface ChipFaceProps {
	node: CanvasNode
	color: string
	children: ReactNode
}

/**
 * What a node with its own element shows on a board that is zoomed far out. It looks like the nodes of `paintChips`.
 */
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
