/*
 * Turns a template into nodes and edges with new ids, so that one template can be used many times.
 * Generated results are dropped first, then ids are given out, and nodes and edges are rewritten
 * to use them. In a template all places count from one corner, while a nested node on the board
 * counts from its container, so places are converted on the way.
 */
import { type CanvasEdge, type CanvasNode, type Point, textOf } from '#shared'
import { completeEdges, completeNode } from '../workspace/completeBoard'
import { type MacroTemplate, withoutRun } from './macroTemplate'
import { withoutMade } from './withoutMade'

const randomEnd = (): string => Math.random().toString(36).slice(2, 5)

/** Makes new nodes and edges from a template, its group first. Nothing is added to a board yet. */
export function instantiateMacro(
	{ group, ...template }: MacroTemplate,
	{ x, y }: Point,
	layerId: string,
): { newNodes: CanvasNode[]; newEdges: CanvasEdge[] } {
	// Templates that were saved by earlier releases may also contain results.
	const { nodes, edges } = withoutMade(template)
	const now = Date.now()
	// Filled before any node is built, because a child may come before its parent in the list.
	const ids = new Map(nodes.map(({ tempId }, index) => [tempId, `node-macro-${now}-${index}-${randomEnd()}`]))
	const groupNode: CanvasNode | undefined = group && {
		id: `node-macro-${now}-group-${randomEnd()}`,
		type: 'group',
		label: group.label,
		description: '',
		x: Math.round(x),
		y: Math.round(y),
		width: group.width,
		height: group.height,
		layerId,
		...(group.bgColor && { data: { bgColor: group.bgColor } }),
	}
	// Negated, so that adding a child's place gives its distance from the parent: a parent at 100
	// and a child at 130 make -100 + 130 = 30.
	const places = new Map(nodes.map(({ tempId, relX, relY }) => [tempId, { x: -relX, y: -relY }]))
	const members = nodes.map(
		({
			tempId,
			parentTempId = '',
			relX,
			relY,
			type,
			label,
			name,
			description,
			width,
			height,
			color,
			borderColor,
			icon,
			data,
		}) => {
			const parentId = ids.get(parentTempId) ?? groupNode?.id
			// Without a parent among the nodes, places already count from the group's corner. If
			// there is no group either, they are moved to the given point.
			const origin = places.get(parentTempId) ?? (groupNode ? { x: 0, y: 0 } : { x, y })
			return {
				id: ids.get(tempId)!,
				type,
				label,
				name,
				description,
				width,
				height,
				color,
				borderColor,
				icon,
				x: Math.round(origin.x + relX),
				y: Math.round(origin.y + relY),
				layerId,
				data: data && { ...withoutRun(data), ...(textOf(data.prompt)?.includes('@') && { promptCountsEmpty: true }) },
				...(parentId && { parentId }),
			} as CanvasNode
		},
	)
	// Defaults fill in only what is missing, so an `animated` of false stays false.
	const newEdges = edges.map(
		({ sourceTempId, targetTempId, ...edge }, index): CanvasEdge => ({
			id: `edge-macro-${now}-${index}-${randomEnd()}`,
			sourceId: ids.get(sourceTempId) ?? '',
			targetId: ids.get(targetTempId) ?? '',
			sourcePort: edge.sourcePort ?? 'right',
			targetPort: edge.targetPort ?? 'left',
			label: edge.label ?? '',
			color: edge.color ?? '#a855f7',
			style: edge.style ?? 'curved',
			animated: edge.animated ?? true,
		}),
	)
	const newNodes = groupNode ? [groupNode, ...members] : members
	return { newNodes: newNodes.map(completeNode), newEdges: completeEdges(newEdges) }
}
