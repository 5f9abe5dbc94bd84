import { type CanvasEdge, type CanvasNode, newEdgeId, type Point, pickLayerForNodes } from '#shared'
import { DEFAULT_EDGE_COLOR } from '../../defaultColors'
import { boardIndex, useCamera, useCanvas } from '../../store'

export function layerForNewNodes(): string {
	const { activeLayerId, layers } = useCanvas.getState()
	return pickLayerForNodes(activeLayerId, layers)
}

/** The canvas point under the centre of the window. */
export function viewCentre(): Point {
	const { x, y, zoom } = useCamera.getState()
	return { x: (innerWidth / 2 - x) / zoom, y: (innerHeight / 2 - y) / zoom }
}

const CASCADE_STEP = 40

/** The same, or beside it: what was added there before must not disappear under the next one. */
export function freeCentre(): Point {
	const point = viewCentre()
	const starts = new Set([...boardIndex().boxes.values()].map(({ x, y }) => `${x},${y}`))
	while (starts.has(`${point.x},${point.y}`)) {
		point.x += CASCADE_STEP
		point.y += CASCADE_STEP
	}
	return point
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
