import type { CanvasNode, Layer } from './board'

export const DEFAULT_LAYER_ID = 'layer-main'

export const DEFAULT_LAYERS: readonly Readonly<Layer>[] = [
	{ id: DEFAULT_LAYER_ID, name: 'Core media node', visible: true, locked: false, color: '#10b981' },
]

export function pickActiveLayer(wantedId: string | undefined, layers: readonly Layer[]): string {
	const wanted = layers.find((layer) => layer.id === wantedId)
	return (wanted ?? layers[0])?.id ?? DEFAULT_LAYER_ID
}

/** The layer for new nodes: the active one, unless only other layers are visible. Then it is the first of these. */
export function pickLayerForNodes(activeId: string | undefined, layers: readonly Layer[]): string {
	const shown = layers.filter(({ visible }) => visible)
	return pickActiveLayer(activeId, shown.length > 0 ? shown : layers)
}

/** Puts one layer just before (`top`) or after (`bottom`) another. */
export function reorderLayers(
	layers: readonly Layer[],
	movedId: string,
	targetId: string,
	position: 'top' | 'bottom',
): Layer[] {
	const moved = layers.find((layer) => layer.id === movedId)
	const others = layers.filter((layer) => layer !== moved)
	const target = others.findIndex((layer) => layer.id === targetId)
	if (!moved || target < 0) return [...layers]
	return others.toSpliced(position === 'top' ? target : target + 1, 0, moved)
}

/** Moves nodes whose layer is missing or unknown to the first layer. Unchanged nodes stay the same objects. */
export function assignUnknownLayers(nodes: readonly CanvasNode[], layers: readonly Layer[]): CanvasNode[] {
	const base = layers[0]
	if (!base) return [...nodes]
	const known = new Set(layers.map((layer) => layer.id))
	return nodes.map((node) => (known.has(node.layerId) ? node : { ...node, layerId: base.id }))
}
