import { ipcClient } from '../core/ipcClient'

/** The conversations about a canvas. Those of agents outside the app aren't among them: nobody talks with these here. */
export async function listSessions(canvasId: string) {
	const entries = await ipcClient.agent.listSessionsForCanvas.invoke({ canvasId })
	return entries.filter(({ cliId }) => cliId !== 'external')
}
