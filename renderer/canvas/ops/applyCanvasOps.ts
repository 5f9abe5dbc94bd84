import {
	type Board,
	type CanvasEdge,
	type CanvasNode,
	definedOnly,
	fileIdOf,
	mergeResultAssets,
	type NodeData,
	type OpNode,
	oneCell,
	type PlannedOp,
	type Point,
	removeNodesCascade,
	textOf,
	textsOf,
} from '#shared'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { refitParentFrame, refitParentGroup } from '../groups/fitContainers'
import { arrangeBoard } from '../layout/arrangeBoard'
import { usualSizeOf } from '../registry/nodeRegistry'
import { freeSlots } from './freeSlots'

export interface ApplyOpsContext {
	/** The layer of added nodes. */
	layerId: string
	/** The colour of added nodes that have none of their own. */
	color?: string
}

type Document = Pick<Board, 'nodes' | 'edges'>
type Planned<Kind extends PlannedOp['op']> = Extract<PlannedOp, { op: Kind }>

const DEFAULT_PLACE = { x: 300, y: 300 }
const PLAIN_EDGE_COLOR = '#64748b'

/**
 * Carries out the operations of a plan one after another. The user may have deleted something since the plan was
 * checked, so an operation on a missing node or edge does nothing.
 */
export function applyCanvasOps(
	{ nodes, edges, layers }: Pick<Board, 'nodes' | 'edges' | 'layers'>,
	ops: readonly PlannedOp[],
	context: ApplyOpsContext,
): Document {
	const nextSlot = freeSlots(nodes)
	const layerColors = new Map(layers.map((layer) => [layer.id, layer.color]))

	const apply = (board: Document, op: PlannedOp): Document => {
		switch (op.op) {
			case 'add_node': {
				const { x, y, parentId } = op.node
				const needsSlot = x === undefined && y === undefined && !parentId
				const added = newNode(op, context, needsSlot ? nextSlot(sizeOf(op.node)) : DEFAULT_PLACE)
				return { ...board, nodes: refitParent([...board.nodes, added], op.id) }
			}
			case 'update_node':
				return { ...board, nodes: updateNode(board.nodes, op) }
			case 'move_node':
				return { ...board, nodes: updateNode(board.nodes, { id: op.id, patch: { x: op.x, y: op.y } }) }
			case 'delete_node':
				return removeNodesCascade(board.nodes, board.edges, [op.id])
			case 'add_edge': {
				const [source, target] = [op.sourceId, op.targetId].map((id) => board.nodes.find((node) => node.id === id))
				if (!source || !target) return board
				return { ...board, edges: [...board.edges, newEdge(op, layerColors.get(source.layerId))] }
			}
			case 'delete_edge':
				return { ...board, edges: board.edges.filter((edge) => edge.id !== op.id) }
			case 'layout':
				return { ...board, nodes: arrangeBoard(board.nodes, board.edges, 'tree', { layers }) ?? board.nodes }
			default:
				return board
		}
	}
	return ops.reduce(apply, { nodes: [...nodes], edges: [...edges] })
}

const refitParent = (nodes: CanvasNode[], id: string): CanvasNode[] => refitParentGroup(refitParentFrame(nodes, id), id)

function sizeOf({ type, width, height }: OpNode): { width: number; height: number } {
	const usual = usualSizeOf(type)
	return { width: width ?? usual.width, height: height ?? usual.height }
}

const newNode = ({ id, node }: Planned<'add_node'>, context: ApplyOpsContext, place: Point): CanvasNode => ({
	description: '',
	...sizeOf(node),
	...place,
	color: context.color ?? DEFAULT_NODE_COLOR,
	icon: 'Zap',
	...definedOnly(node),
	id,
	layerId: context.layerId,
})

function updateNode(nodes: CanvasNode[], { id, patch }: Omit<Planned<'update_node'>, 'op'>): CanvasNode[] {
	const { type, data, ...fields } = definedOnly(patch)
	const node = nodes.find((node) => node.id === id)
	if (!node) return nodes
	const media = data && withNewMedia(node, data)
	const updated = {
		...node,
		...(media && oneCell(node)),
		// Removes the name that the user has given, because it would hide the new label.
		...(fields.label && node.name && { name: undefined }),
		...fields,
		...(type && { type }),
		...(data && { data: { ...node.data, ...data, ...media } }),
	}
	const all = nodes.map((other) => (other === node ? updated : other))
	const boxChanged = (['x', 'y', 'width', 'height'] as const).some((side) => updated[side] !== node[side])
	return boxChanged ? refitParent(all, id) : all
}

/**
 * An agent writes only the address of a picture or film, but cards show the first of `assetUrls`. So the address is put in
 * front there, and the former results stay behind it as variants.
 */
function withNewMedia({ type, data = {} }: CanvasNode, patch: NodeData): NodeData | undefined {
	if (patch.assetUrls || (type !== 'image' && type !== 'video')) return undefined
	const assetUrl = textOf(patch[`${type}Url`])
	const shown = textsOf(data.assetUrls)[0] ?? textOf(data[`${type}Url`])
	if (!assetUrl || !shown || assetUrl === shown) return undefined
	const files = mergeResultAssets(data, { assetUrls: [assetUrl], fileIds: [fileIdOf(assetUrl)] }, type)
	return { ...files, expanded: false, posterUrl: undefined }
}

const newEdge = (op: Planned<'add_edge'>, layerColor: string | undefined): CanvasEdge => ({
	id: op.id,
	sourceId: op.sourceId,
	targetId: op.targetId,
	sourcePort: 'right',
	targetPort: 'left',
	label: op.label ?? '',
	color: op.color || layerColor || PLAIN_EDGE_COLOR,
	animated: true,
	style: 'curved',
})
