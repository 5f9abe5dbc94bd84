/*
 * Turns a press on empty canvas into a deselection, a pan or a marquee selection. One press keeps
 * a single `move` handler, chosen either at the press or once the pointer has moved far enough,
 * and later moves all go to it. A marquee writes its corners to the view store and selects anew
 * from the current board at each move, so nodes that it leaves are dropped again. The end of the
 * press clears the view state.
 */
import type { Point, Rect } from '#shared'
import { boardIndex, setSelectedEdgeId, setSelectedNodeIds, useCanvas, useView } from '../store'
import { hiddenNodeIds } from '../view/culling'
import { drawnArea } from './dropTargets'
import { distance, followPointer, keepPointer } from './followPointer'
import { canvasPoint, panFrom } from './moveCamera'

const PAN_THRESHOLD_PX = 4

/** A press on empty canvas deselects everything. A drag then pans the view, or draws a marquee if Shift is held. */
export function pressCanvas(down: PointerEvent): void {
	setSelectedNodeIds([])
	setSelectedEdgeId(undefined)
	const from = canvasPoint(down)
	// With Shift held at the press, the marquee follows from the first move, without the
	// threshold.
	let move = down.shiftKey ? marqueeFrom(from) : undefined
	useView.setState({ isPressed: true })
	keepPointer(down)

	followPointer({
		onMove(event) {
			if (!move) {
				if (distance(event, down) < PAN_THRESHOLD_PX) return
				// Shift counts as it is when the threshold is crossed. The marquee still starts at
				// `from`, the point of the press.
				move = event.shiftKey ? marqueeFrom(from) : panFrom(down)
				useView.setState({ isPanning: !event.shiftKey })
			}
			move(event)
		},
		onEnd: () => useView.setState({ isPressed: false, isPanning: false, marquee: undefined }),
	})
}

const marqueeFrom = (start: Point) => (event: PointerEvent) => {
	const end = canvasPoint(event)
	useView.setState({ marquee: { start, end } })
	setSelectedNodeIds(nodesBetween(start, end))
}

/** The nodes that a marquee overlaps. Nodes in a collapsed container are among them if the container is. */
function nodesBetween(a: Point, b: Point): string[] {
	const { nodes, layers } = useCanvas.getState()
	const { boxes, containerOf, folded } = boardIndex(nodes)
	const hidden = hiddenNodeIds(nodes, layers)
	const [left, right] = a.x < b.x ? [a.x, b.x] : [b.x, a.x]
	const [top, bottom] = a.y < b.y ? [a.y, b.y] : [b.y, a.y]
	// Touching isn't overlapping: for a marquee from x 0 to 100 and a box at x 100, 100 > 100
	// fails. A marquee without width or height therefore takes nothing.
	const isIn = (box: Rect | undefined) =>
		box !== undefined &&
		Math.min(right, box.x + box.width) > Math.max(left, box.x) &&
		Math.min(bottom, box.y + box.height) > Math.max(top, box.y)
	const ids = new Set<string>()
	for (const [id, box] of boxes) {
		if (hidden.has(id)) continue
		// A folded node takes the answer already given for its container, so `boxes` must list
		// containers before their contents.
		const isTaken = folded.has(id) ? ids.has(containerOf.get(id)!) : isIn(box.node.collapsed ? drawnArea(box) : box)
		if (isTaken) ids.add(id)
	}
	return [...ids]
}
