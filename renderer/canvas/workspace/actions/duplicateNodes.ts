import { type CanvasEdge, type CanvasNode, descendantIds, newEdgeId, newNodeId } from '#shared'
import { translateStored } from '../../../core/locale'
import { whyOnlyLine } from '../../connections/wires'
import { withoutRun } from '../../macros/macroTemplate'
import { mentionKeeper, runsForCopy, withDraft } from '../../registry/nodeRegistry'
import { nodeById, setSelectedNodeIds, useCanvas, useView } from '../../store'
import { uncoverNode } from '../../view/camera'
import { showToast } from '../feedback'
import { edit } from '../steps'

const SHIFT = 24
const SINGLE_SHIFT = 40

export function duplicateSelection(): void {
	const count = addCopies(useCanvas.getState().selectedNodeIds, (node) => movedBy(node, SHIFT))
	if (count === 0) return
	const message =
		count === 1
			? translateStored('canvas.toast.duplicatedOne')
			: translateStored('canvas.toast.duplicatedMany', { count })
	showToast(message, 'success')
}

export function duplicateNode({ id }: Pick<CanvasNode, 'id'>): void {
	const count = addCopies([id], (node) => ({
		...movedBy(node, SINGLE_SHIFT),
		label: translateStored('canvas.duplicate.name', { label: node.label }),
	}))
	if (count > 0) showToast(translateStored('canvas.toast.duplicatedNode'), 'success')
}

const movedBy = (node: CanvasNode, shift: number): CanvasNode => ({ ...node, x: node.x + shift, y: node.y + shift })

/**
 * Copies nodes with all that lies in them, and selects the copies of the nodes themselves. Wired nodes that an original
 * uses are also wired into its copy. Returns the number of copies.
 */
function addCopies(ids: readonly string[], place: (copy: CanvasNode) => CanvasNode): number {
	const { nodes, edges } = useCanvas.getState()
	const copied = descendantIds(nodes, ids)
	const originals = nodes.filter(({ id }) => copied.has(id)).map(withDraft)
	if (originals.length === 0) return 0

	const copyIds = new Map(originals.map(({ id }) => [id, newNodeId()]))
	const copies = originals.map((node): CanvasNode => {
		const data = { ...withoutRun(node.data ?? {}), ...runsForCopy(node) }
		const copy = { ...node, id: copyIds.get(node.id)!, data }
		const parentId = copyIds.get(node.parentId ?? '')
		return parentId ? { ...copy, parentId } : place(copy)
	})
	// The copied wires keep their order, because prompts mention pictures by their place in it.
	const wires = edges.flatMap((edge) => {
		const targetId = copyIds.get(edge.targetId)
		const sourceId = copyIds.get(edge.sourceId) ?? (targetId && carries(edge) ? edge.sourceId : undefined)
		return sourceId && targetId ? [{ ...edge, id: newEdgeId(), sourceId, targetId }] : []
	})
	mentionKeeper.beforeCopies(copyIds)
	edit({ nodes: [...nodes, ...copies], edges: [...edges, ...wires] })
	select(ids.flatMap((id) => copyIds.get(id) ?? []))
	return copies.length
}

/**
 * Whether the target of a wire uses its source. If only the target is copied, unused wires aren't copied with it.
 * A video composite, for example, puts its next film into the wired node that shows the last one. That must not be the
 * copy.
 */
function carries({ sourceId, targetId }: CanvasEdge): boolean {
	const [source, target] = [nodeById(sourceId), nodeById(targetId)]
	return source !== undefined && target !== undefined && !whyOnlyLine(source, target)
}

/** Selects the copies. A single one is also brought into view, and its prompt gets the focus. */
function select(ids: string[]): void {
	const [id, ...others] = ids
	setSelectedNodeIds(ids)
	if (!id || others.length > 0) return
	uncoverNode(id)
	useView.setState({ writingNodeId: id })
}
