import type { MouseEvent } from 'react'

/**
 * For `onMouseDown` of a button that orders something. A click leaves the focus where the user writes, because the next
 * space would press the focused button again.
 */
export const keepFocus = (event: MouseEvent): void => event.preventDefault()
