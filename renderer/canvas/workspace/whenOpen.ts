import { openCanvasId, useWorkspace } from './useWorkspace'

/**
 * Calls `act` as soon as a canvas can be changed, or the canvas with `canvasId` if one is given. A request may arrive
 * before its canvas is open, such as a template from the link that starts the app, or after the user has opened another
 * one.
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
