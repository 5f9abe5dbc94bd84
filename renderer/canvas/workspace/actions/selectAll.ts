/*
 * Selects the nodes that `hiddenNodeIds` doesn't report, in board order; a hidden one becomes an
 * empty list, which flatMap drops.
 */
import { setSelectedNodeIds, useCanvas } from '../../store'
import { hiddenNodeIds } from '../../view/culling'

/** Whatever the layers show. */
export function selectAll(): void {
	const { nodes, layers } = useCanvas.getState()
	const hidden = hiddenNodeIds(nodes, layers)
	setSelectedNodeIds(nodes.flatMap(({ id }) => (hidden.has(id) ? [] : id)))
}
