import type { CanvasNode } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { isBoardShape } from '../../frame/windows/boardCopy'

/** Changes a node of a canvas that isn't open, where it is stored. Tells whether it is there. */
export async function changeStoredNode(
	canvasId: string,
	nodeId: string,
	change: (node: CanvasNode) => Promise<CanvasNode>,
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
