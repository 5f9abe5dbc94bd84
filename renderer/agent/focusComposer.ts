/** For buttons in the chat that are gone once they were pressed. */
export const focusComposer = ({ currentTarget }: { currentTarget: Element }): void =>
	currentTarget.closest('[data-side-panel]')?.querySelector('textarea')?.focus()
