import { boardIndex, useView } from '../../store'
import { viewCentre } from './place'

const CASCADE_STEP = 40

/** Lets the person choose what to add: no kind of node is the obvious one. */
export function openQuickAddAtCentre(): void {
	const screen = { x: innerWidth / 2, y: innerHeight / 2 }
	const canvas = viewCentre()
	// What was added here before must not disappear under the next one.
	const starts = new Set([...boardIndex().boxes.values()].map(({ x, y }) => `${x},${y}`))
	while (starts.has(`${canvas.x},${canvas.y}`)) {
		canvas.x += CASCADE_STEP
		canvas.y += CASCADE_STEP
	}
	useView.setState({ quickAdd: { screen, canvas } })
}
