import { type CanvasEdge, type CanvasNode, newEdgeId, type Point, pickLayerForNodes } from '#shared'
import { DEFAULT_EDGE_COLOR } from '../../defaultColors'
import { moveBelow } from '../../schemas/findFreeSlot'
import { boardIndex, useCamera, useCanvas } from '../../store'

const PILE_STEP = 24

export function layerForNewNodes(): string {
	const { activeLayerId, layers } = useCanvas.getState()
	return pickLayerForNodes(activeLayerId, layers)
}

/** The canvas point under the centre of the window. */
export function viewCentre(): Point {
	const { x, y, zoom } = useCamera.getState()
	return { x: (innerWidth / 2 - x) / zoom, y: (innerHeight / 2 - y) / zoom }
}

/**
 * A free place for a new node. The node's upper left corner goes into the middle of the window, or below the nodes that
 * lie there. A node that fills the window, such as a large frame, doesn't count. If there is no room within the height
 * of a window, the new node lies over others, so that the user sees it.
 */
export function freeCentre({ width, height }: { width: number; height: number }): Point {
	const { x, y, zoom } = useCamera.getState()
	const view = { x: -x / zoom, y: -y / zoom, width: innerWidth / zoom, height: innerHeight / zoom }
	const centre = viewCentre()
	const free = moveBelow({ ...centre, width, height }, view, useCanvas.getState().nodes)
	return free.y - centre.y <= view.height ? free : besideOthers(centre)
}

/** Moves a place until no other node begins there, so that no node is laid exactly over another. */
function besideOthers(place: Point): Point {
	const isHidden = ({ x, y }: Point) => Math.abs(x - place.x) < PILE_STEP && Math.abs(y - place.y) < PILE_STEP
	if (![...boardIndex().boxes.values()].some(isHidden)) return place
	return besideOthers({ x: place.x + PILE_STEP, y: place.y + PILE_STEP })
}

export const layerColor = (node: CanvasNode | undefined): string | undefined =>
	useCanvas.getState().layers.find((layer) => layer.id === node?.layerId)?.color

/** An edge as the editor makes them: from the right side of one node to the left side of the other. */
export const newEdge = (ends: Pick<CanvasEdge, 'sourceId' | 'targetId'> & Partial<CanvasEdge>): CanvasEdge => ({
	id: newEdgeId(),
	sourcePort: 'right',
	targetPort: 'left',
	label: '',
	color: DEFAULT_EDGE_COLOR,
	animated: true,
	style: 'curved',
	...ends,
})
