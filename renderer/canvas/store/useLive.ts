import { create } from 'zustand'
import type { Rect } from '#shared'

/** How far a drag has moved nodes on the screen, but not yet in the document. */
export interface LiveDrag {
	/** The dragged node and all that lies in it. */
	ids: ReadonlySet<string>
	dx: number
	dy: number
	/** The frame that the dragged node lies in, at the size to which the drag has made it grow. */
	frame?: { id: string; width: number; height: number }
}

export const useLive = create<{ drag?: LiveDrag }>()(() => ({}))

/** Returns `box`, the absolute box of a node, as the running drag has moved or enlarged it. */
export function liveBox(id: string, box: Rect, drag = useLive.getState().drag): Rect {
	if (!drag) return box
	const { x, y, width, height } = box
	if (drag.ids.has(id)) return { x: x + drag.dx, y: y + drag.dy, width, height }
	return drag.frame?.id === id ? { ...box, width: drag.frame.width, height: drag.frame.height } : box
}
