import { nodeElements, setSelectedNodeIds, useCanvas } from '../store'
import { popupHasKeys } from '../workspace/keyOwner'

const onlyOne = ([id, ...others]: readonly string[]): string | undefined => (others.length === 0 ? id : undefined)

/**
 * Keeps the focus on the node that the user works on while nothing else has it, such as after a bar, the search or a
 * pressed button has disappeared. A user without a mouse can then go on there. The returned function ends this.
 */
export function holdKeyboard(): () => void {
	let nodeId: string | undefined
	let frame = 0

	const take = () => {
		const active = document.activeElement
		const element = nodeElements.get(nodeId ?? '')
		const isFree = active === document.body || active?.matches('.node')
		if (!nodeId || !element || !isFree || element.contains(active) || popupHasKeys()) return
		element.focus({ preventScroll: true })
		// Also selects the node if its focus ring is visible, because the next Delete or Enter should act on this node.
		const isSelected = useCanvas.getState().selectedNodeIds.includes(nodeId)
		if (!isSelected && element.matches(':focus-visible')) setSelectedNodeIds([nodeId])
	}
	/** Runs `take` a moment later, because a new field or a closing dialog may move the focus first. */
	const takeSoon = () => {
		cancelAnimationFrame(frame)
		frame = requestAnimationFrame(() => setTimeout(take))
	}
	const follow = ({ target }: FocusEvent) => {
		const node = target instanceof Element ? target.closest<HTMLElement>('.node') : undefined
		// A closed dialog may give the focus back to a node that is no longer selected. `take` then corrects that.
		if (node && node === target) takeSoon()
		else nodeId = node?.dataset.nodeId ?? onlyOne(useCanvas.getState().selectedNodeIds)
	}
	const leave = ({ relatedTarget }: FocusEvent) => relatedTarget || takeSoon()

	const stop = useCanvas.subscribe((now, before) => {
		if (now.selectedNodeIds === before.selectedNodeIds) return
		nodeId = onlyOne(now.selectedNodeIds)
		takeSoon()
	})
	document.addEventListener('focusin', follow)
	document.addEventListener('focusout', leave)
	return () => {
		stop()
		cancelAnimationFrame(frame)
		document.removeEventListener('focusin', follow)
		document.removeEventListener('focusout', leave)
	}
}
