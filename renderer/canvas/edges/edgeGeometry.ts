import { type CanvasEdge, type Point, type PortSide, portAnchor, type Rect } from '#shared'

const BEND = { share: 0.45, min: 45, max: 220 }
/** How much further an edge swings out if its target lies behind the side that it starts from. */
const DETOUR = { share: 0.35, max: 120 }
/** An edge never gets further than this beyond the box around its two nodes. */
export const MAX_SWING = BEND.max + DETOUR.max

const outward: Record<PortSide, Point> = {
	left: { x: -1, y: 0 },
	right: { x: 1, y: 0 },
	top: { x: 0, y: -1 },
	bottom: { x: 0, y: 1 },
}

/**
 * The part of an edge that takes clicks begins up to this far from its ends, because the edge lies over the ports
 * there.
 */
const PORT_REACH = 16

export interface EdgeGeometry {
	/** An SVG path from `p1` to `p2`. */
	pathStr: string
	/** The part that takes the pointer. */
	hitPath: string
	/** Where the label sits. */
	midpoint: Point
	p1: Point
	p2: Point
}

type Curve = [start: Point, end: Point, startSide?: PortSide, endSide?: PortSide]

export function edgeControlPoints(...[start, end, startSide = 'right', endSide = 'left']: Curve) {
	const [dx, dy] = [end.x - start.x, end.y - start.y]
	const { x, y } = outward[startSide]
	const runsBack = Math.max(0, -(dx * x + dy * y))
	const bend =
		Math.min(Math.max(Math.hypot(dx, dy) * BEND.share, BEND.min), BEND.max) +
		Math.min(runsBack * DETOUR.share, DETOUR.max)
	const standOut = (from: Point, side: PortSide): Point => ({
		x: from.x + outward[side].x * bend,
		y: from.y + outward[side].y * bend,
	})
	return { cp1: standOut(start, startSide), cp2: standOut(end, endSide) }
}

export function edgeCurvePath(...curve: Curve): string {
	const [start, end] = curve
	const { cp1, cp2 } = edgeControlPoints(...curve)
	return `M ${start.x} ${start.y} C ${cp1.x} ${cp1.y}, ${cp2.x} ${cp2.y}, ${end.x} ${end.y}`
}

export function edgeCurveMidpoint(...curve: Curve): Point {
	const [start, end] = curve
	const { cp1, cp2 } = edgeControlPoints(...curve)
	const middle = (axis: 'x' | 'y') => 0.125 * (start[axis] + end[axis]) + 0.375 * (cp1[axis] + cp2[axis])
	return { x: middle('x'), y: middle('y') }
}

type Course = Pick<CanvasEdge, 'sourcePort' | 'targetPort' | 'style'>

/** Where an edge leaves the box of one node and reaches that of the other. */
export const edgeEnds = ({ sourcePort = 'right', targetPort = 'left' }: Course, source: Rect, target: Rect) => ({
	p1: portAnchor(source, sourcePort),
	p2: portAnchor(target, targetPort),
})

/** How an edge runs between the boxes of its two nodes. */
export function edgeGeometry(edge: Course, source: Rect, target: Rect): EdgeGeometry {
	const { sourcePort = 'right', targetPort = 'left', style } = edge
	const { p1, p2 } = edgeEnds(edge, source, target)
	const reach = Math.min(PORT_REACH, Math.hypot(p2.x - p1.x, p2.y - p1.y) / 3)
	const clearOf = (port: Point, side: PortSide): Point => ({
		x: port.x + outward[side].x * reach,
		y: port.y + outward[side].y * reach,
	})
	const hit: Curve = [clearOf(p1, sourcePort), clearOf(p2, targetPort), sourcePort, targetPort]
	if (style === 'straight') {
		const midpoint = { x: (p1.x + p2.x) / 2, y: (p1.y + p2.y) / 2 }
		return { pathStr: linePath(p1, p2), hitPath: linePath(hit[0], hit[1]), midpoint, p1, p2 }
	}
	const curve: Curve = [p1, p2, sourcePort, targetPort]
	return {
		pathStr: edgeCurvePath(...curve),
		hitPath: edgeCurvePath(...hit),
		midpoint: edgeCurveMidpoint(...curve),
		p1,
		p2,
	}
}

const linePath = (from: Point, to: Point): string => `M ${from.x} ${from.y} L ${to.x} ${to.y}`
