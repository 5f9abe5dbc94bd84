/** For `onCloseAutoFocus`. A closing menu doesn't take the focus back if another element has got it meanwhile. */
export function keepFocusIfMoved(event: Event): void {
	if (document.activeElement !== document.body) event.preventDefault()
}
