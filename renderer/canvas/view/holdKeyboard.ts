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
/** The areas that can each have a half-written prompt: the canvas with its bars, and the chat with an agent. */
const AREAS = [`.canvas, ${BARS}`, '[data-side-panel]']
/**
 * A panel over the canvas, such as the library, while the user works in it. Prompts then don't take the focus, even if
 * it is lost because a pressed button has disappeared.
 */
const COVERING_PANEL = '[data-panel="active"]:not([data-side-panel])'
/**
 * The elements of the chat from which prompts don't take the focus. The chat itself gets the focus when it is opened,
 * and passes it on to its field a moment later. An agent's question gets the focus when the user asks to see it.
 */
const KEPT_BY_CHAT = '[data-side-panel], [data-choice]'

/** Whether two elements are in the same one of the `AREAS`. */
const areTogether = (one: Element, other: Element): boolean =>
	AREAS.some((area) => one.closest(area) && other.closest(area))

const onlyOne = ([id, ...others]: readonly string[]): string | undefined => (others.length === 0 ? id : undefined)

/**
 * The fields with half-written prompts, for example one on the canvas and one in the chat. The last one gets the focus
 * back, for example from a pressed button or a dragged node.
 */
let written: readonly HTMLElement[] = []

/** The field of the half-written prompt whose bar the pan tool has removed. */
let hidden: HTMLElement | undefined

/** Returns the new field in place of `hidden` once the bar is back. Returns any other field as it is. */
const fieldNow = (prompt: HTMLElement): HTMLElement =>
	(prompt === hidden && !prompt.isConnected && document.querySelector<HTMLElement>(BAR_PROMPT)) || prompt

/**
 * Makes `prompt` the last one in `written`. If it isn't half-written, this is only done while another prompt is,
 * because the next words would otherwise go into that other prompt.
 */
function hold(prompt: HTMLElement, isWritten: boolean): void {
	const others = written
		.map(fieldNow)
		.filter((other) => other !== prompt && isTouched(other) && (other.isConnected || other === hidden))
	written = isWritten || others.length > 0 ? [...others, prompt] : []
}

/** Whether the user is writing a prompt, on the canvas or to an agent. */
export const isWritingPrompt = (): boolean => written.some((prompt) => prompt.isConnected)

/** Whether there is a half-written prompt in a prompt bar, even if the pan tool hides that bar. */
export const isPromptHalfWritten = (): boolean =>
	written.some((prompt) => (prompt.isConnected ? prompt.closest(BARS) : useCanvas.getState().toolMode === 'pan'))

/**
 * Brings the focus back to where the user works, for example after a pressed button has disappeared. The returned
 * function ends this.
 *
 * A half-written prompt gets the focus first, because the next words would otherwise run as commands of the canvas. The
 * user leaves a prompt by Escape, by Tab, or by a click on another field, another node, an edge or the empty canvas.
 *
 * If there is no such prompt, the node that the user works on gets the focus, so that the keyboard acts on it.
 */
export function holdKeyboard(): () => void {
	let nodeId: string | undefined
	let frame = 0

	/** Focuses the last half-written prompt, unless the user works elsewhere. Returns whether it has the focus now. */
	const goBack = (): boolean => {
		const fields = written.map(fieldNow)
		const prompt = fields.findLast(({ isConnected }) => isConnected)
		const isKept =
			document.activeElement?.matches(KEPT_BY_CHAT) ||
			document.querySelector(COVERING_PANEL) ||
			// The user last wrote in the chat, whose field has disappeared with the session. The next session's field will
			// take the focus.
			(panelHasKeys() && prompt !== fields.at(-1))
		if (!prompt || isInField() || isInPopup() || isKept) return false
		prompt.focus({ preventScroll: true })
		return focusedPrompt() === prompt
	}
	const take = () => {
		// A prompt that gets the focus would deselect text elsewhere, such as an error that the user wants to copy.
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
		// After a press beside a half-written prompt, the user goes on with that one, unless another is being written.
		else if (beside && !isTouched(prompt)) hold(beside, true)
		// A press on a button around the focused prompt leaves the caret there, even if nothing has been typed yet.
		else if (prompt) hold(prompt, isTouched(prompt) || prompt.closest(AROUND_PROMPT)?.contains(target) === true)
	}
	const onKeyDown = (event: KeyboardEvent) => {
		const prompt = focusedPrompt()
		if (prompt && !['Escape', 'Tab'].includes(event.key)) hold(prompt, isTouched(prompt))
		// Escape and Tab leave the prompt. So does Tab on a button, because the user then goes on without the mouse.
		else if (prompt || (event.key === 'Tab' && !isInPopup())) written = []
		else if ((typesCharacter(event) || event.key === 'Backspace') && goBack()) event.stopPropagation()
	}

	const listening = new AbortController()
	const options = { signal: listening.signal, capture: true }
	document.addEventListener('focusin', follow, options)
	document.addEventListener('focusout', leave, options)
	document.addEventListener('pointerdown', onPointerDown, options)
	// Without this, a button would keep the focus after a click, and so would a menu while it fades out.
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
