import { create } from 'zustand'
import type { AgentSettings } from '#shared'
import { ipcClient } from '../ipcClient'

/** The user's agent settings, as this page shows them. `undefined` before the first answer. */
export const useAgentSettings = create<{ settings?: AgentSettings }>()(() => ({}))

/** Settles when the last request has ended. The next one waits for that. */
let latest: Promise<unknown> = Promise.resolve()

async function inTurn(ask: () => Promise<AgentSettings>): Promise<void> {
	const answered = latest.then(ask)
	latest = answered.catch(() => {})
	const settings = await answered
	useAgentSettings.setState({ settings })
}

export const readAgentSettings = (): Promise<void> => inTurn(() => ipcClient.agent.getSettings.invoke())

/**
 * Changes some of the agent settings. They are stored as a whole, so they are read again right before, because another
 * window may have changed the others.
 */
export async function changeAgentSettings(change: Partial<AgentSettings>): Promise<void> {
	const show = (settings: AgentSettings | undefined) => useAgentSettings.setState({ settings })
	const { settings: before } = useAgentSettings.getState()
	// Shown before it is stored, so that a switch reacts to the click at once.
	if (before) show({ ...before, ...change })
	try {
		await inTurn(async () => {
			const stored = await ipcClient.agent.getSettings.invoke()
			return ipcClient.agent.setSettings.invoke({ ...stored, ...change })
		})
	} catch (error) {
		show(before)
		throw error
	}
}
