import type { Board, CanvasNode } from '#shared'
import { openCanvasId, useWorkspace } from '../../canvas/workspace/useWorkspace'
import { ipcClient } from '../../core/ipcClient'
import { isBoardShape } from '../../frame/windows/boardCopy'
import { withTrueMentions } from '../prompt/followMentions'

/**
 * Changes a node in its stored board if its canvas is no longer open, and returns whether it did. This is for results
 * that arrive after a wait. `canvasId` is the canvas that was open before the wait.
 */
export async function changeLeftNode(
	canvasId: string | undefined,
	nodeId: string,
	change: (node: CanvasNode) => CanvasNode | Promise<CanvasNode>,
): Promise<boolean> {
	return await changeLeftBoard(canvasId, async ({ nodes }) => {
		const node = nodes.find(({ id }) => id === nodeId)
		if (!node) return undefined
		const changed = await change(node)
		return { nodes: nodes.map((other) => (other === node ? changed : other)) }
	})
}

type BoardChange = (board: Board) => Partial<Board> | undefined | Promise<Partial<Board> | undefined>

/** Like `changeLeftNode`, for the whole board. If `change` returns `undefined`, nothing is saved. */
export async function changeLeftBoard(canvasId: string | undefined, change: BoardChange): Promise<boolean> {
	if (canvasId === undefined || canvasId === openCanvasId(useWorkspace.getState())) return false
	return await changeStoredBoard(canvasId, change).catch(() => false)
}

async function changeStoredBoard(canvasId: string, change: BoardChange): Promise<boolean> {
	for (;;) {
		const board = await ipcClient.canvas.load.invoke({ canvasId })
		const changes = isBoardShape(board) && (await change(board))
		if (!changes) return false
		const changed = { ...board, ...changes }
		const nodes = withTrueMentions(changed, board)
		const { success } = await ipcClient.canvas.save.invoke({ ...changed, nodes, canvasId, basedOn: board.updatedAt })
		// If this fails, another page has just saved the board, so the change is repeated on the newer one.
		if (success) return true
	}
}
