import { absoluteRects, type CanvasNode, type Point, type Rect } from '#shared'

const SIDE_GAP = 80
const STEP_GAP = 24
const MAX_TRIES = 64

const overlap = (a: Rect, b: Rect): boolean =>
	a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height

const encloses = (outer: Rect, inner: Rect): boolean =>
	outer.x <= inner.x &&
	outer.y <= inner.y &&
	outer.x + outer.width >= inner.x + inner.width &&
	outer.y + outer.height >= inner.y + inner.height

/** Where a new node goes beside its source, on the canvas itself; `source` is the source's absolute box. */
export function findFreeSlot(
	source: Rect,
	{ width, height }: { width: number; height: number },
	nodes: readonly CanvasNode[],
): Point {
	return moveBelow({ x: source.x + source.width + SIDE_GAP, y: source.y, width, height }, source, nodes)
}

/** Looks for a free place beside a node, from `place` downwards. */
export function moveBelow(place: Rect, beside: Rect, nodes: readonly CanvasNode[]): Point {
	// Containers around that node don't count, because the user wouldn't find the new node below a large frame.
	return moveClear(
		place,
		[...absoluteRects(nodes).values()].filter((rect) => !encloses(rect, beside)),
	)
}

/** Looks for a place that covers no node of the board, from `place` downwards in steps with `gap` between them. */
export const findFreePlace = (place: Rect, nodes: readonly CanvasNode[], gap?: number): Point =>
	moveClear(place, [...absoluteRects(nodes).values()], gap)

function moveClear(place: Rect, taken: readonly Rect[], gap = STEP_GAP): Point {
	const slot = { ...place }
	for (let tries = 0; tries < MAX_TRIES && taken.some((rect) => overlap(rect, slot)); tries++)
		slot.y += place.height + gap
	return { x: slot.x, y: slot.y }
}
