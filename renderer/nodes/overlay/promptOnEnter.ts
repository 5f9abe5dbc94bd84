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

/**
 * Space in a blank prompt takes the hand tool, and the bar disappears. If the next thing is a letter and not the mouse,
 * the user is writing a text that begins with a space. The bar then comes back and takes the letter, because the canvas
 * would run it as a command.
 */
export function promptAfterSpace(): () => void {
	const listening = new AbortController()
	const options = { signal: listening.signal, capture: true }
	let isAfterSpace = false
	const forget = () => {
		isAfterSpace = false
	}
	const onKeyDown = (event: KeyboardEvent) => {
		if (event.key === 'Shift') return
		const wasAfterSpace = isAfterSpace
		isAfterSpace = event.key === ' ' && (wasAfterSpace || event.target === promptField())
		const isLetter = event.key.length === 1 && event.key !== ' ' && !(event.ctrlKey || event.altKey || event.metaKey)
		if (!wasAfterSpace || !isLetter || useCanvas.getState().toolMode !== 'pan') return
		event.stopPropagation()
		// `setToolMode` would also change the zoom.
		flushSync(() => useCanvas.setState({ toolMode: 'select' }))
		promptField()?.focus()
	}
	window.addEventListener('keydown', onKeyDown, options)
	window.addEventListener('pointerdown', forget, options)
	window.addEventListener('wheel', forget, { ...options, passive: true })
	return () => listening.abort()
}
