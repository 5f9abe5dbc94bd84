import { getActiveCanvasRef } from '../../../canvas/projects'

export interface CanvasSelection {
	nodeIds: string[]
	edgeId: string | null
}

/** The selection on the open canvas, as its page last reported it. */
let selection: CanvasSelection | null = null

export function setCanvasSelection(selected: CanvasSelection | null): void {
	selection = selected
}

/** The selection on a canvas; `null` unless the canvas is open. */
export async function selectionOn(canvasId: string): Promise<CanvasSelection | null> {
	return selection && (await getActiveCanvasRef()).canvasId === canvasId ? selection : null
}
