import { setCamera } from '../store'

const MARGIN_PX = 80

/** Moves the view to a button outside it that the Tab key has reached. */
export function showFocused({ target }: FocusEvent): void {
	if (!(target instanceof HTMLButtonElement) || !target.matches(':focus-visible')) return
	const { left, top, right, bottom } = target.getBoundingClientRect()
	const dx = wayInside(left, right, innerWidth)
	const dy = wayInside(top, bottom, innerHeight)
	if (dx || dy) setCamera((view) => ({ ...view, x: view.x + dx, y: view.y + dy }))
}

const wayInside = (start: number, end: number, size: number): number =>
	Math.max(0, MARGIN_PX - start) - Math.max(0, end + MARGIN_PX - size)
