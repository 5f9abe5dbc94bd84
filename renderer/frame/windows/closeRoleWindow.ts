import { ipcClient } from '../../core/ipcClient'

export const closeRoleWindow = (): void => void ipcClient.window.close.invoke().catch(() => {})

/** Shows people a node on the canvas, and those that came with it, in the window's place. */
export async function closeAndShow(nodeId?: string, ...others: string[]): Promise<void> {
	if (nodeId) await ipcClient.canvas.focusNode.invoke({ nodeId, others }).catch(() => {})
	closeRoleWindow()
}

/** Menus and questions that are open take the key first, and so does an input method. */
export function closeOnEscape(): () => void {
	const onKeyDown = (event: KeyboardEvent) => {
		if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing) closeRoleWindow()
	}
	window.addEventListener('keydown', onKeyDown)
	return () => window.removeEventListener('keydown', onKeyDown)
}
