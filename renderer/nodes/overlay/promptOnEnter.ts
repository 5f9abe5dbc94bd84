import { flushSync } from 'react-dom'
import { boardIndex, setSelectedNodeIds, useCanvas, useView } from '../../canvas/store'
import { focus, focusNode, isInSight } from '../../canvas/view/camera'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { panelHasKeys } from '../../ui'

const promptField = () => document.querySelector<HTMLElement>('.prompt-bar textarea')

/** Moves the focus to the prompt of the selected node, once its bar is drawn. */
export const focusPrompt = (): void => void requestAnimationFrame(() => promptField()?.focus())

/**
 * When the next board opens, selects its first picture node and moves the focus to the prompt there. A new user then
 * only has to press Enter to send the prompt of the sample canvas.
 */
export function promptOnOpening(): void {
	const stop = useWorkspace.subscribe(({ isOpen }) => {
		if (!isOpen) return
		stop()
		const picture = useCanvas.getState().nodes.find(({ type }) => type === 'image')
		if (!picture) return
		setSelectedNodeIds([picture.id])
		useView.setState({ writingNodeId: picture.id })
	})
}

const TAKES_ENTER =
	'input, textarea, select, button, a, [contenteditable]:not([contenteditable="false"]), [role="menu"], [role="dialog"]'

/**
 * Enter moves the focus from the selected node to its prompt. This also works if the node is out of view, or if its
 * bars were closed after an order.
 */
export function promptOnEnter(): () => void {
	const onKeyDown = (event: KeyboardEvent) => {
		const [id, ...others] = useCanvas.getState().selectedNodeIds
		const isPlain = !(event.shiftKey || event.ctrlKey || event.altKey || event.metaKey || event.isComposing)
		if (event.key !== 'Enter' || !isPlain || event.defaultPrevented || !id || others.length > 0) return
		if (event.target instanceof Element && event.target.closest(TAKES_ENTER)) return
		if (panelHasKeys()) return
		// This Enter must not reach the prompt, but the next key must. So the bar is drawn at once.
		event.preventDefault()
		const box = boardIndex().boxes.get(id)
		flushSync(() => (box && !isInSight(box) ? focusNode(id) : focus(id)))
		promptField()?.focus()
	}
	window.addEventListener('keydown', onKeyDown)
	return () => window.removeEventListener('keydown', onKeyDown)
}
