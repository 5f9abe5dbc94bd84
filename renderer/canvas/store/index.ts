export { type BoardIndex, boardIndex, edgesByNode, nodeById, useNode } from './boardIndex'
export { edgeElements, nodeElements, useElementOf } from './elements'
export { isCanvasMoving } from './isCanvasMoving'
export type { Update } from './update'
export { setCamera, useCamera, zoomAbout, zoomTo } from './useCamera'
export {
	type CanvasState,
	type Document,
	type FollowUp,
	registerFollowUp,
	setBoard,
	setEdges,
	setNodes,
	setSelectedEdgeId,
	setSelectedNodeIds,
	setToolMode,
	showBoard,
	type ToolMode,
	updateNode,
	useCanvas,
	type WiredBoard,
	withFollowUp,
} from './useCanvas'
export { type LiveDrag, liveBox, useLive } from './useLive'
export { useCanvasBox, useView, type ViewState } from './useView'
