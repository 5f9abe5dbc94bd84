import { nodeElements, setSelectedNodeIds, useCanvas, useView } from '../store'
import {
	fieldAt,
	focusedPrompt,
	isInField,
	isInPopup,
	isTouched,
	popupHasKeys,
	typesCharacter,
} from '../workspace/keyOwner'

const BARS = '.canvas-overlays'
const AROUND_PROMPT = `${BARS}, [data-panel]`
/**
 * What keeps the focus: a panel that covers the canvas, and the chat with an agent, but not its buttons. When the chat
 * has just been opened, its field gets the focus a moment later. An agent's question also keeps the focus, because the
 * user has asked to see it.
 */
const KEPT_BY_PANEL = '[data-panel], [data-panel]:not([data-side-panel]) *, [data-choice]'

const onlyOne = ([id, ...others]: readonly string[]): string | undefined => (others.length === 0 ? id : undefined)

/** The half-written prompt. A pressed button, an open menu or a dragged node may have the focus meanwhile. */
let written: HTMLElement | undefined

/** Whether the user is writing a prompt, on the canvas or to an agent. */
export const isWritingPrompt = (): boolean => written?.isConnected === true

/** Whether the user is writing in a prompt bar. It then stays open, although the pan tool may hide it. */
export const isPromptHalfWritten = (): boolean =>
	Boolean(written?.isConnected ? written.closest(BARS) : written && useCanvas.getState().toolMode === 'pan')

/**
 * Keeps the focus where the user works while nothing else has it, such as after a bar, the search or a pressed button
 * has disappeared. A half-written prompt gets the focus back, so that the next words don't run as commands. The user
 * leaves the prompt by Escape, by Tab, or by a click on another field, another node, an edge or the empty canvas.
 * Otherwise the node that the user works on gets the focus, so that a user without a mouse can go on there. The returned
 * function ends this.
 */
export function holdKeyboard(): () => void {
	let nodeId: string | undefined
	let frame = 0

	/** Returns whether the half-written prompt has got the focus. */
	const goBack = (): boolean => {
		if (!written || isInField() || isInPopup() || document.activeElement?.matches(KEPT_BY_PANEL)) return false
		written.focus({ preventScroll: true })
		return focusedPrompt() === written
	}
	const take = () => {
		// The focus would end a selection of text elsewhere, such as of an error that the user wants to copy.
		const isSelecting = document.documentElement.matches(':active') || getSelection()?.isCollapsed === false
		if (!isSelecting && goBack()) return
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
		if (written) takeSoon()
	}
	const leave = ({ relatedTarget }: FocusEvent) => relatedTarget || takeSoon()

	const onPointerDown = ({ target }: PointerEvent) => {
		if (!(target instanceof Element)) return
		const prompt = focusedPrompt()
		const field = fieldAt(target)
		if (field && field !== document.activeElement && !popupHasKeys()) written = undefined
		// The buttons around a prompt leave the caret there even if it is untouched.
		else if (prompt && (isTouched(prompt) || prompt.closest(AROUND_PROMPT)?.contains(target))) written = prompt
		// The prompt was sent meanwhile.
		else if (prompt === written) written = undefined
	}
	const onKeyDown = (event: KeyboardEvent) => {
		const prompt = focusedPrompt()
		if (prompt) written = isTouched(prompt) && !['Escape', 'Tab'].includes(event.key) ? prompt : undefined
		// The user goes on without the mouse, such as in the chat with an agent.
		else if (event.key === 'Tab' && !isInPopup()) written = undefined
		else if ((typesCharacter(event) || event.key === 'Backspace') && goBack()) event.stopPropagation()
	}

	const listening = new AbortController()
	const options = { signal: listening.signal, capture: true }
	document.addEventListener('focusin', follow, options)
	document.addEventListener('focusout', leave, options)
	document.addEventListener('pointerdown', onPointerDown, options)
	// A button keeps the focus after a click, and so does a menu while it fades out.
	for (const type of ['pointerup', 'keyup']) document.addEventListener(type, () => written && takeSoon(), options)
	document.addEventListener('keydown', onKeyDown, options)
	const stops = [
		useCanvas.subscribe((now, before) => {
			if (now.selectedEdgeId !== before.selectedEdgeId) written = undefined
			// The pan tool removes the bars. When they are back, the prompt gets the focus.
			if (now.toolMode === 'pan' && before.toolMode !== 'pan' && written?.closest(BARS))
				useView.setState({ writingNodeId: nodeId })
			if (now.selectedNodeIds === before.selectedNodeIds) return
			const id = onlyOne(now.selectedNodeIds)
			if (id !== nodeId && written) {
				written = undefined
				useView.setState({ writingNodeId: undefined })
			}
			nodeId = id
			takeSoon()
		}),
		useView.subscribe(({ isPressed }) => {
			if (isPressed) written = undefined
		}),
	]
	return () => {
		listening.abort()
		for (const stop of stops) stop()
		cancelAnimationFrame(frame)
	}
}
