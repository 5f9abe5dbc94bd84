import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { createSharedBoard } from '../../frame/windows/sharedBoard'
import { confirm } from '../../ui'

/**
 * Asks the user a second time before the canvas is cleared, because this window doesn't show it. The question names the
 * canvas and says how much is still being made for it. Returns whether the canvas was cleared and saved.
 */
export async function clearActiveCanvas(): Promise<boolean> {
	const { projects, activeProjectId, activeCanvasId } = await ipcClient.canvas.manifest.get.invoke()
	const project = projects.find(({ id }) => id === activeProjectId)
	const canvas = project?.canvases.find(({ id }) => id === activeCanvasId)
	const place = { projectId: activeProjectId, canvasId: activeCanvasId }
	const count = await ipcClient.jobs.countUnderWay.invoke(place)
	const names = [
		project?.name || translateStored('canvasSwitcher.defaultProject'),
		canvas?.name || translateStored('canvasSwitcher.defaultCanvas'),
	].join(' / ')
	const isSure = await confirm({
		title: translateStored('settings.storage.clearCanvas.confirmAgain'),
		message: count > 0 ? `${names}\n${translateStored('canvasSwitcher.underWay', { count })}` : names,
		confirmLabel: translateStored('toolbar.clear.tooltip'),
		danger: true,
	})
	if (!isSure) return false
	const { commit } = createSharedBoard(activeCanvasId)
	return await commit((board) => ({ ...board, nodes: [], edges: [] }), { clear: true })
}
