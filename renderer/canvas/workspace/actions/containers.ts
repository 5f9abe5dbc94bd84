/*
 * Wraps the selected nodes in a group or frame, and dissolves selected containers again. Each is
 * one undo step, and nothing is recorded if nothing changed.
 */
import { descendantIds, isContainer } from '#shared'
import { translateStored } from '../../../core/locale'
import { type ContainerKind, ungroupNode, wrapSelection } from '../../groups/wrapSelection'
import { setSelectedNodeIds, useCanvas } from '../../store'
import { showToast } from '../feedback'
import { edit } from '../steps'

export function wrapSelected(kind: ContainerKind): void {
	const { nodes, selectedNodeIds } = useCanvas.getState()
	const wrapped = wrapSelection(nodes, selectedNodeIds, kind)
	if (wrapped.length === nodes.length) return
	edit({ nodes: wrapped })
	// This relies on `wrapSelection` putting the new container at the end of the array.
	setSelectedNodeIds([wrapped.at(-1)!.id])
	showToast(translateStored(kind === 'group' ? 'canvas.toast.wrapGroup' : 'canvas.toast.wrapFrame'), 'success')
}

export function ungroupSelected(): void {
	const { nodes, edges, selectedNodeIds } = useCanvas.getState()
	const removed = new Set<string>()
	let left = nodes
	let count = 0
	for (const id of selectedNodeIds) {
		// Looked up in `left`, not `nodes`, because an earlier round may already have changed the
		// nodes.
		const container = left.find((node) => node.id === id)
		if (!container || !isContainer(container)) continue
		// `descendantIds` also returns the container itself, hence the `- 1`: a group with two
		// nodes yields three ids and counts 2.
		count += descendantIds(left, [id]).size - 1
		left = ungroupNode(left, id).nodes
		removed.add(id)
	}
	if (removed.size === 0) return
	edit({
		nodes: left,
		edges: edges.filter(({ sourceId, targetId }) => !removed.has(sourceId) && !removed.has(targetId)),
	})
	showToast(translateStored('canvas.toast.ungrouped', { count }))
}
