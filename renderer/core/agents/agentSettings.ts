import { create } from 'zustand'
import type { AgentSettings } from '#shared'
import { ipcClient } from '../ipcClient'

/** What people chose for their agents, as this page last heard of it; nothing before it was read. */
export const useAgentSettings = create<{ settings?: AgentSettings }>()(() => ({}))

/** Settles with whatever was asked for last. */
let latest: Promise<unknown> = Promise.resolve()

async function inTurn(ask: () => Promise<AgentSettings>): Promise<void> {
	const answered = latest.then(ask)
	latest = answered.catch(() => {})
	const settings = await answered
	useAgentSettings.setState({ settings })
}

export const readAgentSettings = (): Promise<void> => inTurn(() => ipcClient.agent.getSettings.invoke())

/**
 * Changes some of them. They are stored as a whole, and another window may have changed the others since this one has
 * looked: so they are read right before.
 */
export async function changeAgentSettings(change: Partial<AgentSettings>): Promise<void> {
	const show = (settings: AgentSettings | undefined) => useAgentSettings.setState({ settings })
	const { settings: before } = useAgentSettings.getState()
	// A switch follows the hand.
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
