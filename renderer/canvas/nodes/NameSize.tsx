import { useDrawnView } from '../view/drawnView'

const NAME_PX = 13
const MIN_NAME_PX = 11

/** So many times larger than beside them, in canvas units, names are drawn when the nodes are far away. */
export const nameScale = (zoom: number): number => Math.max(1, MIN_NAME_PX / NAME_PX / zoom)

/**
 * Keeps names readable from afar, each time the view rests. One rule reaches them alone: a variable on what they lie in
 * would have everything inside the nodes styled anew, and nodes that follow the view would all be drawn again.
 */
export function NameSize() {
	const size = useDrawnView((view) => Math.round(NAME_PX * nameScale(view.zoom)))
	return <style>{`.node-sized-name { font-size: ${size}px }`}</style>
}
