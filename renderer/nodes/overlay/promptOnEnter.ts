import { flushSync } from 'react-dom'
import { boardIndex, setSelectedNodeIds, useCanvas, useView } from '../../canvas/store'
import { focus, focusNode, isInSight } from '../../canvas/view/camera'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { panelHasKeys } from '../../ui'

const promptField = () => document.querySelector<HTMLElement>('.prompt-bar textarea')

/** Puts the keyboard into the prompt of the selected node, once its bar is drawn. */
export const focusPrompt = (): void => void requestAnimationFrame(() => promptField()?.focus())

/** The picture on the next board that opens waits for no more than Enter. */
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

/** Enter goes from a selected node to its prompt, wherever the view is, also after the bars went with what was sent. */
export function promptOnEnter(): () => void {
	const onKeyDown = (event: KeyboardEvent) => {
		const [id, ...others] = useCanvas.getState().selectedNodeIds
		const isPlain = !(event.shiftKey || event.ctrlKey || event.altKey || event.metaKey || event.isComposing)
		if (event.key !== 'Enter' || !isPlain || event.defaultPrevented || !id || others.length > 0) return
		if (event.target instanceof Element && event.target.closest(TAKES_ENTER)) return
		if (panelHasKeys()) return
		// The bar is drawn at once: the next key is already part of the prompt, and this one isn't.
		event.preventDefault()
		const box = boardIndex().boxes.get(id)
		flushSync(() => (box && !isInSight(box) ? focusNode(id) : focus(id)))
		promptField()?.focus()
	}
	window.addEventListener('keydown', onKeyDown)
	return () => window.removeEventListener('keydown', onKeyDown)
}
