import { ipcClient } from '../core/ipcClient'

/** The sessions of a canvas, without those of agents outside the app. The user can't talk with these here. */
export async function listSessions(canvasId: string) {
	const entries = await ipcClient.agent.listSessionsForCanvas.invoke({ canvasId })
	return entries.filter(({ cliId }) => cliId !== 'external')
}
