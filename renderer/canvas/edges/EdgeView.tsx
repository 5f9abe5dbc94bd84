import { memo } from 'react'
import { type CanvasEdge, cn, type Rect } from '#shared'
import { edgeElements, useCanvas, useElementOf, useView } from '../store'
import { EdgeLabel } from './EdgeLabel'
import { edgeGeometry } from './edgeGeometry'

const DEFAULT_STROKE = '#94a3b8'
const SELECTED_STROKE = '#38bdf8'

interface EdgeViewProps {
	edge: CanvasEdge
	source: Rect
	target: Rect
	/** The colour of the source node's layer. */
	layerColor?: string
}

const sameBox = (a: Rect, b: Rect): boolean =>
	a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height

const isSame = (before: EdgeViewProps, now: EdgeViewProps): boolean =>
	before.edge === now.edge &&
	before.layerColor === now.layerColor &&
	sameBox(before.source, now.source) &&
	sameBox(before.target, now.target)

export const EdgeView = memo(function EdgeView({ edge, source, target, layerColor }: EdgeViewProps) {
	const isSelected = useCanvas((canvas) => canvas.selectedEdgeId === edge.id)
	const isEdited = useView((view) => view.editedEdgeId === edge.id)
	const { pathStr, midpoint } = edgeGeometry(edge, source, target)
	const stroke = isSelected ? SELECTED_STROKE : edge.color || layerColor || DEFAULT_STROKE
	return (
		<g ref={useElementOf(edgeElements, edge.id)} className="edge" data-edge-id={edge.id}>
			{/* Wide and unseen: the line itself is too thin to hit. */}
			<path className="edge-hit" d={pathStr} />
			<path
				className={cn('edge-line', edge.animated && 'animate-dash')}
				d={pathStr}
				stroke={stroke}
				strokeWidth={isSelected ? 3 : 2}
			/>
			{(edge.label.trim() || isSelected || isEdited) && (
				<EdgeLabel edge={edge} at={midpoint} stroke={stroke} isEdited={isEdited} />
			)}
		</g>
	)
}, isSame)
