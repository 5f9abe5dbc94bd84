import { panelHasKeys } from '../../ui'
import { keyEventToAccelerator } from '../shortcuts/accelerator'

const TYPING = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
const BLANK_FIELD = '[data-canvas-keys]'
/** They take the keys wherever the focus is: a row that is deleted in one takes the focus along. */
const OPEN_POPUP = ':is([role="menu"], [role="dialog"], [role="alertdialog"])[data-state="open"]'

const targetOf = ({ target }: KeyboardEvent): Element | undefined => (target instanceof Element ? target : undefined)

/** No text field, menu, dialog or panel wants the press. */
export function canvasHasKeys(press: KeyboardEvent): boolean {
	const target = targetOf(press)
	// A field in which nothing was written yet leaves the canvas all keys that don't write.
	const isBlankField = target?.matches(BLANK_FIELD) === true
	if ((!isBlankField && target?.closest(TYPING)) || document.querySelector(OPEN_POPUP) || panelHasKeys()) return false
	const pressed = keyEventToAccelerator(press)
	if (isBlankField && pressed.length === 1) return false
	return !(pressed === 'Space' && target?.matches('button:focus-visible, a:focus-visible'))
}

/** A text field has its own undo, once something was written there. */
export const isWriting = ({ target }: KeyboardEvent): boolean =>
	target instanceof Element && target.closest(TYPING) !== null && !target.matches(BLANK_FIELD)

/** Somebody may be writing there, or moving a slider. */
export const isInField = (): boolean => document.activeElement?.matches(TYPING) === true

/** Panels have nothing of their own to undo, except what is being written there. */
export const canvasHasUndo = (press: KeyboardEvent): boolean => !isWriting(press) && !document.querySelector(OPEN_POPUP)

/** With these, text fields copy, paste, undo … */
const EDITS_TEXT = /^Ctrl\+(?:Shift\+)?[ACVXYZ]$/

/** A letter with Ctrl that no text field has a use for is free wherever the keyboard is. */
export function isFreeEverywhere(press: KeyboardEvent): boolean {
	const pressed = keyEventToAccelerator(press)
	return (/^Ctrl\+(?:Shift\+)?.$/.test(pressed) && !EDITS_TEXT.test(pressed)) || canvasHasKeys(press)
}
