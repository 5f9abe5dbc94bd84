import { useCanvasBox } from '../store'
import { useWorkspace } from '../workspace/useWorkspace'

const find = (selector: string): DOMRect | undefined => document.querySelector(selector)?.getBoundingClientRect()

/** The lower right corner of the canvas's name, which lies in the upper left corner of the canvas. */
export const cornerOfCanvasName = (): { right: number; bottom: number } => {
	const { left, top } = useCanvasBox.getState()
	const name = find('[data-canvas-name]')
	return name ? { right: name.right - left, bottom: name.bottom - top } : { right: 0, bottom: 0 }
}

/** How much of the canvas lies beside the panel at its right edge. */
export function freeWidth(): number {
	const { left, width } = useCanvasBox.getState()
	const panel = find('[data-side-panel]')
	return panel ? panel.left - left : width
}

/** How much of the canvas lies above the panel at its right edge. Without a panel, this is the whole height. */
export function heightAbovePanel(): number {
	const { top, height } = useCanvasBox.getState()
	const panel = find('[data-side-panel]')
	return panel ? panel.top - top : height
}

/** How much of the canvas lies above the toolbar at its lower edge. */
export function freeHeight(): number {
	const { top, height } = useCanvasBox.getState()
	const toolbar = find('[data-canvas-toolbar]')
	return toolbar ? toolbar.top - top : height
}

/** Calls back whenever the panel at the right edge has come to rest, or is gone. */
export const followPanel = (moved: () => void): (() => void) =>
	useWorkspace.subscribe((now, before) => {
		if (now.isAgentOpen === before.isAgentOpen) return
		requestAnimationFrame(async () => {
			const animations = document.querySelector('[data-side-panel]')?.getAnimations() ?? []
			await Promise.allSettled(animations.map(({ finished }) => finished))
			moved()
		})
	})
