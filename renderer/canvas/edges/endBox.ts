import type { CanvasNode, Rect } from '#shared'
import { boardIndex } from '../store'
import { textWidth } from '../textWidth'

/** The strip that a collapsed group is drawn as. `room` is the width of everything but its label. */
const STRIP = { height: 28, room: 44, fontSize: 13 }

/** The box at which the edges of a node end. If the node is hidden in a collapsed group, that is the group's strip. */
export function endBox(id: string, nodes?: readonly CanvasNode[]): Rect | undefined {
	const { boxes, folded } = boardIndex(nodes)
	const strip = boxes.get(folded.get(id) ?? '')
	if (!strip) return boxes.get(id)
	const width = STRIP.room + textWidth(strip.node.label) * STRIP.fontSize
	return { x: strip.x, y: strip.y, width, height: STRIP.height }
}
