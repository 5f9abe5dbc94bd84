/*
 * Draws one edge as an SVG group: a wide line for the pointer, the visible line, and a label if
 * there is text or the edge is selected or edited. The curve is computed anew at each render, so
 * `isSame` holds back renders that would change nothing.
 */
import { memo } from 'react'
import { type CanvasEdge, cn, type Rect } from '#shared'
import { edgeElements, useElementOf } from '../store'
import { EdgeLabel } from './EdgeLabel'
import { edgeGeometry } from './edgeGeometry'

const SELECTED_STROKE = '#38bdf8'

interface EdgeViewProps {
	edge: CanvasEdge
	source: Rect
	target: Rect
	color: string
	isSelected: boolean
	isEdited: boolean
}

/**
 * Compares the numbers, so a new object with the same place and size causes no render.
 */
const sameBox = (a: Rect, b: Rect): boolean =>
	a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height

/**
 * A prop that is added to `EdgeViewProps` but not here wouldn't cause a render when it changes.
 * `edge` is compared by identity, so a changed edge must be a new object.
 */
const isSame = (before: EdgeViewProps, now: EdgeViewProps): boolean =>
	before.edge === now.edge &&
	before.color === now.color &&
	before.isSelected === now.isSelected &&
	before.isEdited === now.isEdited &&
	sameBox(before.source, now.source) &&
	sameBox(before.target, now.target)

export const EdgeView = memo(function EdgeView(props: EdgeViewProps) {
	const { edge, source, target, color, isSelected, isEdited } = props
	const { pathStr, hitPath, midpoint } = edgeGeometry(edge, source, target)
	const stroke = isSelected ? SELECTED_STROKE : color
	return (
		<g ref={useElementOf(edgeElements, edge.id)} className="edge" data-edge-id={edge.id}>
			{/* This wide, invisible line takes the clicks, because the visible one is too thin. */}
			<path className="edge-hit" data-tooltip-below d={hitPath} />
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
