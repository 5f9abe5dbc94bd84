export { type BoardIndex, boardIndex, edgesByNode, isContainer, nodeById, useNode } from './boardIndex'
export type { Update } from './update'
export { setCamera, useCamera } from './useCamera'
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
