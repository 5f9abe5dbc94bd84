import { ipcClient } from '../ipcClient'

export const closeRoleWindow = (): void => void ipcClient.window.close.invoke().catch(() => {})

/** Menus and questions that are open take the key first, and so does an input method. */
export function closeOnEscape(): () => void {
	const onKeyDown = (event: KeyboardEvent) => {
		if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing) closeRoleWindow()
	}
	window.addEventListener('keydown', onKeyDown)
	return () => window.removeEventListener('keydown', onKeyDown)
}
