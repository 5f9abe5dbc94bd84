import { panelHasKeys } from '../../ui'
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
const BAR_PROMPT = `${BARS} [data-prompt]`
const AROUND_PROMPT = `${BARS}, [data-panel]`
/** The canvas with its bars, and the chat with an agent. A press in one of them is about the prompt there. */
const AREAS = [`.canvas, ${BARS}`, '[data-side-panel]']
/**
 * A panel that covers the canvas, while the user works in it. Prompts then leave the focus alone, even if nothing has it
 * because a pressed button has disappeared.
 */
const COVERING_PANEL = '[data-panel="active"]:not([data-side-panel])'
/**
 * What keeps the focus: the chat with an agent, but not its buttons. When the chat has just been opened, its field gets
 * the focus a moment later. An agent's question also keeps the focus, because the user has asked to see it.
 */
const KEPT_BY_CHAT = '[data-side-panel], [data-choice]'

const areTogether = (one: Element, other: Element): boolean =>
	AREAS.some((area) => one.closest(area) && other.closest(area))

const onlyOne = ([id, ...others]: readonly string[]): string | undefined => (others.length === 0 ? id : undefined)

/**
 * The half-written prompts, such as one on the canvas and one to an agent. The last one gets the focus back. A pressed
 * button, an open menu or a dragged node may have it meanwhile.
 */
let written: readonly HTMLElement[] = []

/** The half-written prompt whose bar the pan tool has removed. The bar comes back with a new field. */
let hidden: HTMLElement | undefined

/** The field in which a half-written prompt is now. */
const fieldNow = (prompt: HTMLElement): HTMLElement =>
	(prompt === hidden && !prompt.isConnected && document.querySelector<HTMLElement>(BAR_PROMPT)) || prompt

/**
 * Puts a prompt at the end of `written`, or removes it if it isn't half-written. It stays while another prompt is
 * half-written, because that one would get the next words otherwise.
 */
function hold(prompt: HTMLElement, isWritten: boolean): void {
	const others = written
		.map(fieldNow)
		.filter((other) => other !== prompt && isTouched(other) && (other.isConnected || other === hidden))
	written = isWritten || others.length > 0 ? [...others, prompt] : []
}

/** Whether the user is writing a prompt, on the canvas or to an agent. */
export const isWritingPrompt = (): boolean => written.some((prompt) => prompt.isConnected)

/** Whether the user is writing in a prompt bar. It then stays open, although the pan tool may hide it. */
export const isPromptHalfWritten = (): boolean =>
	written.some((prompt) => (prompt.isConnected ? prompt.closest(BARS) : useCanvas.getState().toolMode === 'pan'))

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
		const fields = written.map(fieldNow)
		const prompt = fields.findLast(({ isConnected }) => isConnected)
		const isKept =
			document.activeElement?.matches(KEPT_BY_CHAT) ||
			document.querySelector(COVERING_PANEL) ||
			// The chat's field disappears when a session ends. The next session brings a new one.
			(panelHasKeys() && prompt !== fields.at(-1))
		if (!prompt || isInField() || isInPopup() || isKept) return false
		prompt.focus({ preventScroll: true })
		return focusedPrompt() === prompt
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
		if (written.length > 0) takeSoon()
	}
	const leave = ({ relatedTarget }: FocusEvent) => relatedTarget || takeSoon()

	const onPointerDown = ({ target }: PointerEvent) => {
		if (!(target instanceof Element)) return
		const prompt = focusedPrompt()
		const field = fieldAt(target)
		const beside = written.find((other) => other !== prompt && areTogether(other, target))
		if (field && field !== document.activeElement && !popupHasKeys()) written = []
		// The user goes on with the prompt beside the pressed button or node, and not with an empty one elsewhere.
		else if (beside && !isTouched(prompt)) hold(beside, true)
		// The buttons around a prompt leave the caret there even if it is untouched.
		else if (prompt) hold(prompt, isTouched(prompt) || prompt.closest(AROUND_PROMPT)?.contains(target) === true)
	}
	const onKeyDown = (event: KeyboardEvent) => {
		const prompt = focusedPrompt()
		if (prompt && !['Escape', 'Tab'].includes(event.key)) hold(prompt, isTouched(prompt))
		// The user leaves the prompt, or goes on without the mouse, such as in the chat with an agent.
		else if (prompt || (event.key === 'Tab' && !isInPopup())) written = []
		else if ((typesCharacter(event) || event.key === 'Backspace') && goBack()) event.stopPropagation()
	}

	const listening = new AbortController()
	const options = { signal: listening.signal, capture: true }
	document.addEventListener('focusin', follow, options)
	document.addEventListener('focusout', leave, options)
	document.addEventListener('pointerdown', onPointerDown, options)
	// A button keeps the focus after a click, and so does a menu while it fades out.
	for (const type of ['pointerup', 'keyup'])
		document.addEventListener(type, () => written.length > 0 && takeSoon(), options)
	document.addEventListener('keydown', onKeyDown, options)
	const stops = [
		useCanvas.subscribe((now, before) => {
			if (now.selectedEdgeId !== before.selectedEdgeId) written = []
			if (now.toolMode === 'pan' && before.toolMode !== 'pan') hidden = written.find((prompt) => prompt.closest(BARS))
			if (now.selectedNodeIds === before.selectedNodeIds) return
			const id = onlyOne(now.selectedNodeIds)
			if (id !== nodeId) written = []
			nodeId = id
			takeSoon()
		}),
		useView.subscribe(({ isPressed }) => {
			if (isPressed) written = []
		}),
	]
	return () => {
		listening.abort()
		for (const stop of stops) stop()
		cancelAnimationFrame(frame)
	}
}
