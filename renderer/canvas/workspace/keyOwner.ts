import { panelHasKeys } from '../../ui'
import { keyEventToAccelerator } from '../shortcuts/accelerator'

const TYPING = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
/** Nothing that could be undone was typed there yet. */
const UNTOUCHED_FIELD = '[data-canvas-keys]'
const BLANK_FIELD = '[data-canvas-keys="all"]'
/** They take the keys wherever the focus is: a row that is deleted in one takes the focus along. */
const OPEN_POPUP = ':is([role="menu"], [role="dialog"], [role="alertdialog"])[data-state="open"]'

/** With the focus on a button, they are about that button. */
const KEPT_BY_BUTTONS = ['Space', 'Delete', 'Backspace']

const targetOf = ({ target }: KeyboardEvent): Element | undefined => (target instanceof Element ? target : undefined)

/** What floats over the canvas takes the keys. */
export const popupHasKeys = (): boolean => document.querySelector(OPEN_POPUP) !== null || panelHasKeys()

/** No text field, menu, dialog or panel wants the press. */
export function canvasHasKeys(press: KeyboardEvent): boolean {
	const target = targetOf(press)
	const pressed = keyEventToAccelerator(press)
	if (target?.closest(TYPING) && !isLeftByField(target, pressed)) return false
	if (popupHasKeys()) return false
	return !(KEPT_BY_BUTTONS.includes(pressed) && target?.matches('button:focus-visible, a:focus-visible'))
}

/** An untouched field leaves the canvas all keys that don't write; one that holds a text, those that no text needs. */
const isLeftByField = (field: Element, pressed: string): boolean =>
	field.matches(BLANK_FIELD)
		? pressed.length > 1 && !TAKES_TEXT.test(pressed)
		: field.matches(UNTOUCHED_FIELD) && isNoTextKey(pressed)

/** A text field has its own undo, once something was written there. */
export const isWriting = ({ target }: KeyboardEvent): boolean =>
	target instanceof Element && target.closest(TYPING) !== null && !target.matches(UNTOUCHED_FIELD)

/** Somebody may be writing there, or moving a slider. */
export const isInField = (): boolean => document.activeElement?.matches(TYPING) === true

/** Panels have nothing of their own to undo, except what is being written there. */
export const canvasHasUndo = (press: KeyboardEvent): boolean => !isWriting(press) && !document.querySelector(OPEN_POPUP)

/** With these, text is selected, cut, copied and pasted, in an empty field too. */
const TAKES_TEXT = /^Ctrl\+(?:Shift\+)?[ACVX]$/
/** With these, text fields copy, paste, undo … */
const EDITS_TEXT = /^Ctrl\+(?:Shift\+)?[ACVXYZ]$/

const isNoTextKey = (pressed: string): boolean => /^Ctrl\+(?:Shift\+)?.$/.test(pressed) && !EDITS_TEXT.test(pressed)

/** A letter with Ctrl that no text field has a use for is free wherever the keyboard is. */
export const isFreeEverywhere = (press: KeyboardEvent): boolean =>
	isNoTextKey(keyEventToAccelerator(press)) || canvasHasKeys(press)
