import type { MouseEvent } from 'react'

/**
 * For `onClickCapture` where one question follows another, or what costs takes the place of "Cancel": the second half of
 * a double click was meant for what stood there before.
 */
export function ignoreSecondClick(event: MouseEvent): void {
	if (event.detail > 1) event.stopPropagation()
}
