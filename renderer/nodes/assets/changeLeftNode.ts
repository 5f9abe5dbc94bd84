import type { CanvasNode } from '#shared'
import { openCanvasId, useWorkspace } from '../../canvas/workspace/useWorkspace'
import { ipcClient } from '../../core/ipcClient'
import { isBoardShape } from '../../frame/windows/boardCopy'

/**
 * For what comes after a wait: changes a node where it is stored, if its canvas is no longer open. Tells whether that was
 * done. `canvasId` is the one that was open before the wait.
 */
export async function changeLeftNode(
	canvasId: string | undefined,
	nodeId: string,
	change: (node: CanvasNode) => CanvasNode | Promise<CanvasNode>,
): Promise<boolean> {
	if (canvasId === undefined || canvasId === openCanvasId(useWorkspace.getState())) return false
	return await changeStoredNode(canvasId, nodeId, change).catch(() => false)
}

async function changeStoredNode(
	canvasId: string,
	nodeId: string,
	change: (node: CanvasNode) => CanvasNode | Promise<CanvasNode>,
): Promise<boolean> {
	for (;;) {
		const board = await ipcClient.canvas.load.invoke({ canvasId })
		const node = isBoardShape(board) && board.nodes.find(({ id }) => id === nodeId)
		if (!node) return false
		const changed = await change(node)
		const nodes = board.nodes.map((other) => (other === node ? changed : other))
		const { success } = await ipcClient.canvas.save.invoke({ ...board, nodes, canvasId, basedOn: board.updatedAt })
		// Otherwise somebody else has just saved it.
		if (success) return true
	}
}
