import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { CanvasEdge, Viewport } from '#shared'
import { type LodLevel, lodLevelAt } from '../nodes/lodLevel'
import { useCamera, useCanvas, useCanvasBox, useView } from '../store'
import { drawnEdges, drawnNodeIds } from './culling'

const CELL_PX = 50

/** Changes only when the view has moved on so far that other nodes may have come near. */
const cellOf = ({ x, y, zoom }: Viewport): string =>
	[Math.floor(x / CELL_PX), Math.floor(y / CELL_PX), Math.floor(zoom * 10 + 1e-6)].join()

export interface DrawnBoard {
	nodeIds: ReadonlySet<string>
	edges: readonly CanvasEdge[]
	lodLevel: LodLevel
}

/** Which nodes and edges are worth an element at the moment. */
export function useDrawnBoard(): DrawnBoard {
	const nodes = useCanvas((canvas) => canvas.nodes)
	const allEdges = useCanvas((canvas) => canvas.edges)
	const layers = useCanvas((canvas) => canvas.layers)
	const size = useCanvasBox(useShallow(({ width, height }) => ({ width, height })))
	const cell = useCamera(cellOf)
	const lodLevel = useCamera((view) => lodLevelAt(view.zoom))

	const selectedIds = useCanvas((canvas) => canvas.selectedNodeIds)
	const draggedId = useView((view) => view.draggedNodeId)
	const focusedId = useView((view) => view.focusedNodeId)
	const selectedEdgeId = useCanvas((canvas) => canvas.selectedEdgeId)
	const editedEdgeId = useView((view) => view.editedEdgeId)

	// biome-ignore lint/correctness/useExhaustiveDependencies: the cell stands for the camera
	const scene = useMemo(() => ({ nodes, layers, size, view: useCamera.getState() }), [nodes, layers, size, cell])
	const nodeIds = useMemo(
		() => drawnNodeIds(scene, idSet(...selectedIds, draggedId, focusedId)),
		[scene, selectedIds, draggedId, focusedId],
	)
	const edges = useMemo(
		() => drawnEdges(allEdges, scene, nodeIds, idSet(selectedEdgeId, editedEdgeId)),
		[allEdges, scene, nodeIds, selectedEdgeId, editedEdgeId],
	)
	return { nodeIds, edges, lodLevel }
}

const idSet = (...ids: (string | undefined)[]): ReadonlySet<string> => new Set(ids.filter((id) => id !== undefined))
