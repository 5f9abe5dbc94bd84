import { type CanvasEdge, type CanvasNode, descendantIds, newEdgeId, newNodeId } from '#shared'
import { translateStored } from '../../../core/locale'
import { whyOnlyLine } from '../../connections/wires'
import { withoutRun } from '../../macros/macroTemplate'
import { asWritten } from '../../registry/nodeRegistry'
import { nodeById, setSelectedNodeIds, useCanvas, useView } from '../../store'
import { uncoverNode } from '../../view/camera'
import { showToast } from '../feedback'
import { edit } from '../steps'

const SHIFT = 24
const SINGLE_SHIFT = 40

export function duplicateSelection(): void {
	const count = addCopies(pieceOf(useCanvas.getState().selectedNodeIds), (node) => movedBy(node, SHIFT))
	if (count === 0) return
	const message =
		count === 1
			? translateStored('canvas.toast.duplicatedOne')
			: translateStored('canvas.toast.duplicatedMany', { count })
	showToast(message, 'success')
}

export function duplicateNode({ id }: Pick<CanvasNode, 'id'>): void {
	const count = addCopies(pieceOf([id]), (node) => ({
		...movedBy(node, SINGLE_SHIFT),
		label: translateStored('canvas.duplicate.name', { label: node.label }),
	}))
	if (count > 0) showToast(translateStored('canvas.toast.duplicatedNode'), 'success')
}

const movedBy = (node: CanvasNode, shift: number): CanvasNode => ({ ...node, x: node.x + shift, y: node.y + shift })

/** Some nodes with all that lies in them, and their wires. */
export interface Piece {
	ids: readonly string[]
	nodes: CanvasNode[]
	edges: CanvasEdge[]
	/** Its nodes are moved: where they lie on the board no longer, they come back as themselves, with what they wait for. */
	isCut?: boolean
}

export function pieceOf(ids: readonly string[]): Piece {
	const { nodes, edges } = useCanvas.getState()
	const taken = descendantIds(nodes, ids)
	return {
		ids,
		nodes: nodes.filter(({ id }) => taken.has(id)).map(asWritten),
		edges: edges.filter(({ sourceId, targetId }) => taken.has(sourceId) || taken.has(targetId)),
	}
}

/**
 * Adds copies of a piece, each made of what its original is made of, where that is on the board; what was moved has all
 * its wires again. Selects those of the nodes themselves, and answers how many there are in all.
 */
export function addCopies({ ids, isCut, ...piece }: Piece, place: (copy: CanvasNode) => CanvasNode): number {
	if (piece.nodes.length === 0) return 0
	const { nodes, edges } = useCanvas.getState()
	const isBack = isCut && !piece.nodes.some(({ id }) => nodeById(id))
	const copyIds = new Map(piece.nodes.map(({ id }) => [id, isBack ? id : newNodeId()]))
	const copies = piece.nodes.map((node): CanvasNode => {
		const data = isBack ? node.data : withoutRun(node.data ?? {})
		const copy = { ...node, id: copyIds.get(node.id)!, data }
		const parentId = copyIds.get(node.parentId ?? '')
		return parentId ? { ...copy, parentId } : place(copy)
	})
	const isWanted = ({ sourceId, targetId }: CanvasEdge) => {
		if (isBack || (copyIds.has(sourceId) && copyIds.has(targetId))) return true
		const target = piece.nodes.find(({ id }) => id === targetId)
		return target !== undefined && carries(nodeById(sourceId), target)
	}
	// In the order of the originals': prompts count what is wired in.
	const wires = piece.edges.filter(isWanted).flatMap((edge) => {
		const [sourceId, targetId] = [edge.sourceId, edge.targetId].map((id) => copyIds.get(id) ?? nodeById(id)?.id)
		return sourceId && targetId ? [{ ...edge, id: newEdgeId(), sourceId, targetId }] : []
	})
	edit({ nodes: [...nodes, ...copies], edges: [...edges, ...wires] })
	select(ids.flatMap((id) => copyIds.get(id) ?? []))
	return copies.length
}

/** What is joined again goes into the film that its node leads to: never into a copy that somebody keeps. */
const carries = (source: CanvasNode | undefined, target: CanvasNode): boolean =>
	source !== undefined && !whyOnlyLine(source, target)

/** A single copy is in sight, and takes other words at once. */
function select(ids: string[]): void {
	const [id, ...others] = ids
	setSelectedNodeIds(ids)
	if (!id || others.length > 0) return
	uncoverNode(id)
	useView.setState({ writingNodeId: id })
}
