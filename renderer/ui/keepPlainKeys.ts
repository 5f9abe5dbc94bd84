import type { KeyboardEvent } from 'react'

/** Keeps keys from the canvas, where some delete nodes. Those with Ctrl are for the whole window. */
export function keepPlainKeys(event: KeyboardEvent): void {
	if (!event.ctrlKey && !event.metaKey) event.stopPropagation()
}
