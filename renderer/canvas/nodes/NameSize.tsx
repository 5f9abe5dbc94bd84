import { useDrawnView } from '../view/drawnView'

const NAME_PX = 13
const MIN_NAME_PX = 11

/** How many times larger names are drawn, in canvas units, to stay readable when the board is zoomed out. */
export const nameScale = (zoom: number): number => Math.max(1, MIN_NAME_PX / NAME_PX / zoom)

/**
 * Keeps names readable when the board is zoomed out. Their size changes when the view rests, by a CSS rule for names
 * alone. A CSS variable on the layer would restyle everything inside the nodes, and nodes that read the zoom themselves
 * would all be drawn again.
 */
export function NameSize() {
	const size = useDrawnView((view) => Math.round(NAME_PX * nameScale(view.zoom)))
	return <style>{`.node-sized-name { font-size: ${size}px }`}</style>
}
