/** What closes gives the keyboard back a moment later. By then people may have begun to type elsewhere, and stay there. */
export function leaveNewFocus(event: Event): void {
	if (document.activeElement !== document.body) event.preventDefault()
}
