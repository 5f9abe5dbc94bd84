import type { CanvasNode } from './board'
import { textOf } from './nodeFields'

export const nodeDisplayName = (node: Pick<CanvasNode, 'name' | 'label'>): string => node.name?.trim() || node.label

/** Whether a node's label, name, type or prompt contains some lower-case text. */
export const nodeContains = ({ label, name, type, data }: CanvasNode, wanted: string): boolean =>
	[label, name, type, textOf(data?.prompt)].some((text) => text?.toLowerCase().includes(wanted))

/** The nodes that contain the query, in board order. */
export function searchNodes(nodes: readonly CanvasNode[], query: string): CanvasNode[] {
	const wanted = query.trim().toLowerCase()
	return wanted ? nodes.filter((node) => nodeContains(node, wanted)) : []
}
