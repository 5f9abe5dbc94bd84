export { type BoardIndex, boardIndex, edgesByNode, nodeById, useNode } from './boardIndex'
export { edgeElements, nodeElements, useElementOf } from './elements'
export { isCanvasMoving } from './isCanvasMoving'
export type { Update } from './update'
export { setCamera, useCamera, zoomAbout, zoomTo } from './useCamera'
export {
	type CanvasState,
	type Document,
	setBoard,
	setEdges,
	setNodes,
	setSelectedEdgeId,
	setSelectedNodeIds,
	setToolMode,
	type ToolMode,
	updateNode,
	useCanvas,
} from './useCanvas'
export { type LiveDrag, liveBox, useLive } from './useLive'
export { useCanvasBox, useView, type ViewState } from './useView'
