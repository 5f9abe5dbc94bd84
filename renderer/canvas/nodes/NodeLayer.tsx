import { useMemo } from 'react'
import type { CanvasNode, Rect } from '#shared'
import { boardIndex, isContainer, useCamera, useCanvas, useView } from '../store'
import { ChipRasterLayer } from './ChipRasterLayer'
import { NodeList } from './ContainerView'
import type { LodLevel } from './lodLevel'
import { Marquee } from './Marquee'

interface NodeLayerProps {
	drawn: ReadonlySet<string>
	lodLevel: LodLevel
}

/** The nodes that lie on the canvas itself, in board order; what is selected is raised by its z-index. */
export function NodeLayer({ drawn, lodLevel }: NodeLayerProps) {
	const nodes = useCanvas((canvas) => canvas.nodes)
	const onCanvas = useMemo(() => {
		const { containerOf } = boardIndex(nodes)
		return nodes.filter((node) => !containerOf.has(node.id))
	}, [nodes])
	return (
		<div className="node-layer">
			{lodLevel === 2 ? (
				<FarNodes nodes={onCanvas} drawn={drawn} />
			) : (
				<NodeList nodes={onCanvas} drawn={drawn} lodLevel={lodLevel} />
			)}
			<Marquee />
		</div>
	)
}

/** Containers and what the hand or the eye is on stay elements; all other nodes are painted as one picture. */
function FarNodes({ nodes, drawn }: { nodes: readonly CanvasNode[]; drawn: ReadonlySet<string> }) {
	const zoom = useCamera((view) => view.zoom)
	const selectedIds = useCanvas((canvas) => canvas.selectedNodeIds)
	const draggedId = useView((view) => view.draggedNodeId)
	const focusedId = useView((view) => view.focusedNodeId)
	const searchHits = useView((view) => view.searchHits)

	const elements = new Set([...selectedIds, draggedId, focusedId, ...(searchHits ?? [])])
	const isElement = (node: CanvasNode) => isContainer(node) || elements.has(node.id)
	const { boxes } = boardIndex()
	const painted = nodes
		.filter((node) => drawn.has(node.id) && !isElement(node))
		.map((node) => (node.parentId ? { ...node, ...placeOf(boxes.get(node.id)) } : node))
	return (
		<>
			<ChipRasterLayer nodes={painted} zoom={zoom} />
			<NodeList nodes={nodes.filter(isElement)} drawn={drawn} lodLevel={2} />
		</>
	)
}

const placeOf = (box?: Rect) => box && { x: box.x, y: box.y }
