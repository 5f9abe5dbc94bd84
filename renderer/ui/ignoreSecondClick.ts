import type { MouseEvent } from 'react'

/**
 * Ignores the second click of a double click. Use it for `onClickCapture` where a click replaces the buttons, so that
 * the second one doesn't hit a new button, such as one that costs money.
 */
export function ignoreSecondClick(event: MouseEvent): void {
	if (event.detail > 1) event.stopPropagation()
}
