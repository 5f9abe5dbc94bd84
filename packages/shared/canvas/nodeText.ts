import type { CanvasNode } from './board'

export const nodeDisplayName = (node: Pick<CanvasNode, 'name' | 'label'>): string => node.name?.trim() || node.label

/** The nodes whose label, name or type contains the query, in board order. */
export function searchNodes(nodes: readonly CanvasNode[], query: string): CanvasNode[] {
	const wanted = query.trim().toLowerCase()
	if (!wanted) return []
	return nodes.filter((node) => [node.label, node.name, node.type].some((text) => text?.toLowerCase().includes(wanted)))
}
