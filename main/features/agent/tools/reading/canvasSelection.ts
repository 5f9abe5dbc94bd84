import { getActiveCanvasRef } from '../../../canvas/projects'

export interface CanvasSelection {
	nodeIds: string[]
	edgeId: string | null
}

/** On the open canvas, as its page has told it last. */
let selection: CanvasSelection | null = null

export function setCanvasSelection(selected: CanvasSelection | null): void {
	selection = selected
}

/** Nothing for a canvas that nobody looks at. */
export async function selectionOn(canvasId: string): Promise<CanvasSelection | null> {
	return selection && (await getActiveCanvasRef()).canvasId === canvasId ? selection : null
}
