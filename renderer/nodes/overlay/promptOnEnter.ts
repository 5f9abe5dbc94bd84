import { useCanvas } from '../../canvas/store'
import { focus } from '../../canvas/view/camera'

/** Puts the keyboard into the prompt of the selected node, once its bar is drawn. */
export const focusPrompt = (): void =>
	void requestAnimationFrame(() => document.querySelector<HTMLElement>('.prompt-bar textarea')?.focus())

const TAKES_ENTER =
	'input, textarea, select, button, a, [contenteditable]:not([contenteditable="false"]), [role="menu"], [role="dialog"]'

/** Enter goes from a selected node to its prompt, also after the bars went with what was sent. */
export function promptOnEnter(): () => void {
	const onKeyDown = (event: KeyboardEvent) => {
		const [id, ...others] = useCanvas.getState().selectedNodeIds
		const isPlain = !(event.shiftKey || event.ctrlKey || event.altKey || event.metaKey || event.isComposing)
		if (event.key !== 'Enter' || !isPlain || event.defaultPrevented || !id || others.length > 0) return
		if (event.target instanceof Element && event.target.closest(TAKES_ENTER)) return
		focus(id)
		focusPrompt()
	}
	window.addEventListener('keydown', onKeyDown)
	return () => window.removeEventListener('keydown', onKeyDown)
}
