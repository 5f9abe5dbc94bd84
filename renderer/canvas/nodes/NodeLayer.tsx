/*
 * Gathers the state of the canvas, the view and the node registry, and builds from it the views
 * that `NodeList` draws. Nodes in `drawn` get elements at their level of detail, while those in
 * `painted` share one raster.
 */
import { memo, useMemo, useSyncExternalStore } from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { CanvasNode } from '#shared'
import { nodeRegistryChanges } from '../registry/nodeRegistry'
import { useCanvas, useView } from '../store'
import { ChipRasterLayer } from './ChipRasterLayer'
import type { LodLevel } from './lodLevel'
import { Marquee } from './Marquee'
import { NameSize } from './NameSize'
import { NodeList } from './NodeList'
import { nodeViews } from './nodeViews'

interface NodeLayerProps {
	drawn: ReadonlyMap<string, LodLevel>
	painted: readonly CanvasNode[]
}

/**
 * Draws the nodes. The layer reads the stores for all of them, because more subscriptions in each node would make nodes
 * slower to mount.
 */
export const NodeLayer = memo(function NodeLayer({ drawn, painted }: NodeLayerProps) {
	// The selector builds a new object each time. `useShallow` returns the former one while the
	// picked fields are the same, so other changes in the store neither draw the layer again nor
	// rebuild `views`.
	const canvas = useCanvas(useShallow(({ nodes, layers, selectedNodeIds }) => ({ nodes, layers, selectedNodeIds })))
	const view = useView(
		useShallow(({ focusedNodeId, searchHits, workingNodeIds }) => ({ focusedNodeId, searchHits, workingNodeIds })),
	)
	const views = useMemo(() => nodeViews(drawn, canvas, view), [drawn, canvas, view])
	// A new revision travels through `NodeList` to `PlainNode`, where it gets past the memo even
	// if the views are unchanged.
	const registry = useSyncExternalStore(nodeRegistryChanges.subscribe, nodeRegistryChanges.revision)
	return (
		<div className="node-layer">
			<NameSize />
			<ChipRasterLayer nodes={painted} />
			<NodeList container="" views={views} registry={registry} />
			<Marquee />
		</div>
	)
})
