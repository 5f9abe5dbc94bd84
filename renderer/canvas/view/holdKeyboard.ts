import { nodeElements, setSelectedNodeIds, useCanvas } from '../store'
import { popupHasKeys } from '../workspace/keyOwner'

const onlyOne = ([id, ...others]: readonly string[]): string | undefined => (others.length === 0 ? id : undefined)

/**
 * When what has the keyboard goes, a bar, the search or a button that was pressed, the node takes it that this was about:
 * who uses no mouse goes on there. The returned function ends that.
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
		// The next Delete or Enter is meant for the node that people see the focus on.
		const isSelected = useCanvas.getState().selectedNodeIds.includes(nodeId)
		if (!isSelected && element.matches(':focus-visible')) setSelectedNodeIds([nodeId])
	}
	/** After all that takes the keyboard, or gives it back, by itself. */
	const takeSoon = () => {
		cancelAnimationFrame(frame)
		frame = requestAnimationFrame(() => setTimeout(take))
	}
	const follow = ({ target }: FocusEvent) => {
		const node = target instanceof Element ? target.closest<HTMLElement>('.node') : undefined
		// A dialog may give it back to a node that is no longer selected.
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
