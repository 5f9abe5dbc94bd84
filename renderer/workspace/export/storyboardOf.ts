import type { Board } from '#shared'
import { ipcClient } from '../../core/ipcClient'

const screenplaysOf = ({ nodes }: Pick<Board, 'nodes'>): string[] =>
	nodes.flatMap(({ type, data }) => (type === 'script' && typeof data?.scriptId === 'string' ? [data.scriptId] : []))

/** Whether the board shows a storyboard. Its scenes and shots belong to the project, so an exported file lacks them. */
export const hasStoryboard = (board: Pick<Board, 'nodes'>): boolean => screenplaysOf(board).length > 0

/** Whether the board shows storyboards, but none of them belongs to the open project. */
export async function showsMissingStoryboard(board: Pick<Board, 'nodes'>): Promise<boolean> {
	const shown = screenplaysOf(board)
	if (shown.length === 0) return false
	const { activeProjectId } = await ipcClient.canvas.manifest.get.invoke()
	const there = await ipcClient.scripts.listForProject.invoke({ projectId: activeProjectId })
	return !there.some(({ id }) => shown.includes(id))
}
