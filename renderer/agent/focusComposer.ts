import { isWritingPrompt } from '../canvas/view/holdKeyboard'

/**
 * Focuses the message field, unless the user is writing a prompt, which then keeps the caret. For buttons of the chat,
 * which may disappear when they are pressed.
 */
export function focusComposer({ currentTarget }: { currentTarget: Element }): void {
	if (!isWritingPrompt()) currentTarget.closest('[data-side-panel]')?.querySelector('textarea')?.focus()
}
