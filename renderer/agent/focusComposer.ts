/** Focuses the message field. For buttons of the chat, which may disappear when they are pressed. */
export const focusComposer = ({ currentTarget }: { currentTarget: Element }): void =>
	currentTarget.closest('[data-side-panel]')?.querySelector('textarea')?.focus()
