import type { CanvasEdge } from '#shared'
import { useCanvas } from '../../canvas/store'
import { edit } from '../../canvas/workspace/steps'

/** The id of the node that an asset comes from. */
export const sourceIn = (assetId: string): string => assetId.slice('up:'.length, assetId.lastIndexOf(':'))

/**
 * Reorders the wires into a composite, so that it joins its files in the order of these assets. The wires from other
 * nodes keep their places.
 */
export function orderSources(nodeId: string, assetIds: readonly string[]): void {
	const { edges } = useCanvas.getState()
	const sources = assetIds.map(sourceIn)
	const placeOf = ({ sourceId }: CanvasEdge) => sources.indexOf(sourceId)
	const wires = new Set(edges.filter((edge) => edge.targetId === nodeId && placeOf(edge) >= 0))
	const ordered = [...wires].sort((a, b) => placeOf(a) - placeOf(b))
	edit({ edges: edges.map((edge) => (wires.has(edge) ? ordered.shift()! : edge)) })
}
