import { openCanvasId, useWorkspace } from './useWorkspace'

/**
 * Acts once a canvas can be changed, or only once that one can: what is meant for it may arrive before it is there, as a
 * template by a link that starts the app, or after people went on to another one.
 */
export function whenOpen(act: () => void, canvasId?: string): void {
	const isThere = () => {
		const open = openCanvasId(useWorkspace.getState())
		return canvasId === undefined ? open !== undefined : open === canvasId
	}
	if (isThere()) {
		act()
		return
	}
	const stop = useWorkspace.subscribe(() => {
		if (!isThere()) return
		stop()
		act()
	})
}
