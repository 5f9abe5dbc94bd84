/*
 * Cuts nodes out of a board and turns them into a reusable template. Both exported functions widen
 * the given ids with `descendantIds` and pass them to `cutOut`, which swaps board ids for
 * temporary ones, drops generated results and measures places from the piece's corner.
 * `newTemplate` adds the texts and a fresh id. The template is only returned here, so storing it
 * is up to the caller.
 */
import { absoluteRects, type Board, boundsOf, type CanvasEdge, type CanvasNode, descendantIds } from '#shared'
import { translateStored } from '../../core/locale'
import { mentionKeeper, withDraft } from '../registry/nodeRegistry'
import { type MacroNode, type MacroTemplate, withoutRun } from './macroTemplate'
import { withoutMade } from './withoutMade'

/** The texts that the user enters for a template. */
export type MacroTexts = Pick<MacroTemplate, 'name' | 'description' | 'category' | 'tags'>

type BoardPart = Pick<Board, 'nodes' | 'edges'>

const GROUP_MARGIN = 16

/** Makes a template of these nodes, the nodes in them, and the edges among them. `undefined` if there are none. */
export function macroFromSelection(
	board: BoardPart,
	nodeIds: readonly string[],
	texts: MacroTexts,
): MacroTemplate | undefined {
	const piece = cutOut(board, descendantIds(board.nodes, nodeIds))
	// Counted after the cut, so that the default description doesn't count result nodes that
	// `withoutMade` has dropped.
	const [nodes, edges] = [piece.nodes.length, piece.edges.length]
	if (nodes === 0) return undefined
	const description = texts.description.trim() || translateStored('saveMacro.description.selection', { nodes, edges })
	return { ...newTemplate({ ...texts, description }), ...piece }
}

/** Makes a template of a group and all nodes in it. `undefined` if the group is empty. */
export function macroFromGroup(board: BoardPart, groupId: string, texts: MacroTexts): MacroTemplate | undefined {
	const group = board.nodes.find(({ id, type }) => id === groupId && type === 'group')
	const inside = descendantIds(board.nodes, [groupId])
	// The group becomes the template's `group` box instead of a node. Its direct children
	// therefore find no temporary id for their parent, and `instantiateMacro` puts them into the
	// new group.
	inside.delete(groupId)
	const { nodes, edges } = cutOut(board, inside, GROUP_MARGIN)
	// The places already include the margin on the left and at the top, so adding it once more
	// below evens out both sides: nodes 300 wide reach from 16 to 316, and the group gets a width
	// of 332.
	const box = boundsOf(nodes.map(({ relX: x, relY: y, width, height }) => ({ x, y, width, height })))
	if (!group || !box) return undefined
	const { label, data } = group
	const description =
		texts.description.trim() || translateStored('saveMacro.description.group', { label, nodes: nodes.length })
	return {
		...newTemplate({ ...texts, description }),
		nodes,
		edges,
		group: {
			label,
			width: Math.round(box.right + GROUP_MARGIN),
			height: Math.round(box.bottom + GROUP_MARGIN),
			...(typeof data?.bgColor === 'string' && { bgColor: data.bgColor }),
		},
	}
}

const newTemplate = ({ name, description, category, tags }: MacroTexts) => ({
	id: `macro-custom-${Date.now()}-${Math.random().toString(36).slice(2, 6)}`,
	name: name.trim(),
	description,
	category,
	author: 'Local Canvas User',
	tags: tags.length > 0 ? tags : ['Custom'],
	builtIn: false,
	createdAt: Date.now(),
})

/**
 * The nodes and the edges among them, as a template has them. Places count from the upper left corner of all, also for
 * nested nodes.
 */
function cutOut(
	{ nodes, edges }: BoardPart,
	ids: ReadonlySet<string>,
	margin = 0,
): Pick<MacroTemplate, 'nodes' | 'edges'> {
	// Measured on the whole board, because a node's own place counts from its container, which may
	// lie outside the piece.
	const boxes = absoluteRects(nodes)
	const written = nodes.filter((node) => ids.has(node.id)).map(withDraft)
	const inner = edges.filter(({ sourceId, targetId }) => ids.has(sourceId) && ids.has(targetId))
	const taken = mentionKeeper.inPiece({ nodes: written, edges: inner }, { nodes, edges })
	// A parent or an edge's end without an entry here is outside the piece: the node then loses
	// its parent, and the edge is left out.
	const tempIds = new Map(taken.map(({ id }, index) => [id, `temp-node-${index}-${id}`]))
	const toTemplate = (node: CanvasNode & { borderColor?: string }) => {
		const { id, parentId, type, label, name, description, width, height, color, borderColor, icon, data } = node
		const { x: relX, y: relY } = boxes.get(id)!
		return {
			tempId: tempIds.get(id)!,
			parentTempId: tempIds.get(parentId ?? ''),
			type,
			label,
			name,
			description,
			relX,
			relY,
			width,
			height,
			color,
			borderColor,
			icon,
			data: data && withoutRun(data),
		}
	}
	const piece = withoutMade({
		nodes: taken.map(toTemplate),
		edges: edges.flatMap(({ id: _, sourceId, targetId, ...edge }: CanvasEdge) => {
			const [sourceTempId, targetTempId] = [tempIds.get(sourceId), tempIds.get(targetId)]
			return sourceTempId && targetTempId ? [{ sourceTempId, targetTempId, ...edge }] : []
		}),
	})
	// Measured only now, so that dropped results leave no blank space at the edge. With a margin
	// of 16, nodes at x 500 and 740 get 16 and 256. Without nodes there is no corner, but then
	// `fromCorner` never runs.
	const corner = boundsOf(piece.nodes.map(({ relX: x, relY: y, width, height }) => ({ x, y, width, height })))
	const fromCorner = (node: MacroNode) => ({
		...node,
		relX: Math.round(node.relX - corner!.x) + margin,
		relY: Math.round(node.relY - corner!.y) + margin,
	})
	return { ...piece, nodes: piece.nodes.map(fromCorner) }
}
