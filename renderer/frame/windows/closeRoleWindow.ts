import { ipcClient } from '../../core/ipcClient'

export const closeRoleWindow = (): void => void ipcClient.window.close.invoke().catch(() => {})

/** Closes this window, and shows a node on the canvas together with `others`, such as those added with it. */
export async function closeAndShow(nodeId?: string, ...others: string[]): Promise<void> {
	if (nodeId) await ipcClient.canvas.focusNode.invoke({ nodeId, others }).catch(() => {})
	closeRoleWindow()
}

/** Closes this window on Escape, unless an open menu, a dialog or an input method has used the key. */
export function closeOnEscape(): () => void {
	const onKeyDown = (event: KeyboardEvent) => {
		if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing) closeRoleWindow()
	}
	window.addEventListener('keydown', onKeyDown)
	return () => window.removeEventListener('keydown', onKeyDown)
}
