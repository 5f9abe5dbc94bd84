import type { CanvasNode, Rect } from '#shared'
import { boardIndex } from '../store'
import { textWidth } from '../textWidth'

/** What a folded group is drawn as: its label, and the room around it. */
const STRIP = { height: 28, room: 44, fontSize: 13 }

/** Where the edges of a node end: at the strip of the group that it is folded away in. */
export function endBox(id: string, nodes?: readonly CanvasNode[]): Rect | undefined {
	const { boxes, folded } = boardIndex(nodes)
	const strip = boxes.get(folded.get(id) ?? '')
	if (!strip) return boxes.get(id)
	const width = STRIP.room + textWidth(strip.node.label) * STRIP.fontSize
	return { x: strip.x, y: strip.y, width, height: STRIP.height }
}
