import type { KeyboardEvent } from 'react'

/** Keeps key presses from the canvas, where some delete nodes. Shortcuts with Ctrl still reach the whole window. */
export function keepPlainKeys(event: KeyboardEvent): void {
	if (!event.ctrlKey && !event.metaKey) event.stopPropagation()
}
