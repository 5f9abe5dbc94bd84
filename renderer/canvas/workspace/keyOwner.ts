import { panelHasKeys } from '../../ui'
import { keyEventToAccelerator } from '../shortcuts/accelerator'

const TYPING = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
/** A prompt field in which the user hasn't typed anything yet that could be undone. */
const UNTOUCHED_FIELD = '[data-canvas-keys]'
const BLANK_FIELD = '[data-canvas-keys="all"]'
/** A field for a prompt, such as that of the prompt bar or of the chat with an agent. */
const PROMPT = 'textarea[data-prompt]'
/**
 * An open menu or dialog keeps keys from the canvas, even if the focus was in a row that has just been deleted there.
 */
const OPEN_POPUP = ':is([role="menu"], [role="listbox"], [role="dialog"], [role="alertdialog"])[data-state="open"]'

/** Keys that are meant for a button while it has the focus. */
const KEPT_BY_BUTTONS = ['Space', 'Delete', 'Backspace']

const targetOf = ({ target }: KeyboardEvent): Element | undefined => (target instanceof Element ? target : undefined)

/** Whether a menu, dialog or panel over the canvas takes the keys. */
export const popupHasKeys = (): boolean => document.querySelector(OPEN_POPUP) !== null || panelHasKeys()

/** Whether the focus is in an open menu or dialog. */
export const isInPopup = (): boolean => document.activeElement?.closest(OPEN_POPUP) != null

/** Whether a key press is meant for the canvas, and not for a text field, menu, dialog, panel or button. */
export function canvasHasKeys(press: KeyboardEvent): boolean {
	const target = targetOf(press)
	const pressed = keyEventToAccelerator(press)
	if (target?.closest(TYPING) && !isLeftByField(target, press)) return false
	if (popupHasKeys()) return false
	return !(KEPT_BY_BUTTONS.includes(pressed) && target?.matches('button:focus-visible, a:focus-visible'))
}

/**
 * Whether the canvas gets a key that is pressed in a text field. From a blank prompt field the canvas gets all keys,
 * except those in `TAKES_TEXT` and those that type a character. From a prompt field whose text is untouched, the canvas
 * only gets Ctrl with a character that text fields don't use.
 */
function isLeftByField(field: Element, press: KeyboardEvent): boolean {
	const pressed = keyEventToAccelerator(press)
	return field.matches(BLANK_FIELD)
		? !typesCharacter(press) && !TAKES_TEXT.test(pressed)
		: field.matches(UNTOUCHED_FIELD) && isNoTextKey(pressed)
}

/** Whether a key types a character. An input method, such as one for Chinese, calls each key `Process`. */
export const typesCharacter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
	/^(?:.|Process)$/u.test(key) && !(ctrlKey || metaKey || altKey)

/** The text field, or another control of a form, that an element belongs to. */
export const fieldAt = (target: Element): Element | null => target.closest(TYPING)

/** The prompt field that has the focus, if there is one. */
export const focusedPrompt = (): HTMLElement | undefined => {
	const { activeElement } = document
	return activeElement instanceof HTMLElement && activeElement.matches(PROMPT) ? activeElement : undefined
}

/** Whether something was typed into a prompt field since its prompt was sent. */
export const isTouched = (prompt: HTMLElement | undefined): boolean => prompt?.matches(UNTOUCHED_FIELD) === false

/** Whether the user is writing in a text field. Undo then belongs to the field. */
export const isWriting = ({ target }: KeyboardEvent): boolean =>
	target instanceof Element && target.closest(TYPING) !== null && !target.matches(UNTOUCHED_FIELD)

/** Whether a field has the focus, so that the user may be typing or moving a slider. */
export const isInField = (): boolean => document.activeElement?.matches(TYPING) === true

/** Whether undo is meant for the canvas. Panels leave it to the canvas, except while the user writes in them. */
export const canvasHasUndo = (press: KeyboardEvent): boolean => !isWriting(press) && !document.querySelector(OPEN_POPUP)

/** The keys that select, cut, copy and paste text. An empty field keeps them too. */
const TAKES_TEXT = /^Ctrl\+(?:Shift\+)?[ACVX]$/
/** The keys in `TAKES_TEXT`, and those that undo and redo in a text field. */
const EDITS_TEXT = /^Ctrl\+(?:Shift\+)?[ACVXYZ]$/

const isNoTextKey = (pressed: string): boolean => /^Ctrl\+(?:Shift\+)?.$/.test(pressed) && !EDITS_TEXT.test(pressed)

/**
 * Whether a shortcut may use a key press wherever the focus is. This holds for Ctrl with a character that text fields
 * don't use, and for every key press that is meant for the canvas.
 */
export const isFreeEverywhere = (press: KeyboardEvent): boolean =>
	isNoTextKey(keyEventToAccelerator(press)) || canvasHasKeys(press)
