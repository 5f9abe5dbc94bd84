import { memo, useMemo, useSyncExternalStore } from 'react'
import type { CanvasNode } from '#shared'
import { nodeRegistryChanges } from '../registry/nodeRegistry'
import { boardIndex, useCanvas } from '../store'
import { useDrawnView } from '../view/drawnView'
import { ChipRasterLayer } from './ChipRasterLayer'
import { type DrawnNode, NodeList } from './ContainerView'
import type { LodLevel } from './lodLevel'
import { Marquee } from './Marquee'

interface NodeLayerProps {
	drawn: ReadonlyMap<string, LodLevel>
	painted: readonly CanvasNode[]
}

/** The nodes, each in its container or on the canvas itself. What is selected is raised by its z-index. */
export const NodeLayer = memo(function NodeLayer({ drawn, painted }: NodeLayerProps) {
	const nodes = useCanvas((canvas) => canvas.nodes)
	const zoom = useDrawnView((view) => view.zoom)
	const registry = useSyncExternalStore(nodeRegistryChanges.subscribe, nodeRegistryChanges.revision)
	const inside = useMemo(() => drawnInside(drawn, nodes), [drawn, nodes])
	return (
		<div className="node-layer">
			<ChipRasterLayer nodes={painted} zoom={zoom} />
			<NodeList nodes={inside.get('') ?? []} inside={inside} registry={registry} />
			<Marquee />
		</div>
	)
})

/** What is drawn in each container, in board order: elements that never trade places are never built anew. */
function drawnInside(drawn: ReadonlyMap<string, LodLevel>, nodes: readonly CanvasNode[]): Map<string, DrawnNode[]> {
	const { boxes, containerOf, order } = boardIndex(nodes)
	const inside = new Map<string, DrawnNode[]>()
	for (const id of [...drawn.keys()].sort((a, b) => order.get(a)! - order.get(b)!)) {
		const node = boxes.get(id)?.node
		if (!node) continue
		const container = containerOf.get(id) ?? ''
		const siblings = inside.get(container) ?? []
		siblings.push({ node, lodLevel: drawn.get(id)! })
		inside.set(container, siblings)
	}
	return inside
}
