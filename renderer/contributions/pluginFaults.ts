import { errorText } from '#shared'
import { ipcClient } from '../core/ipcClient'
import { getBridgeChannels } from '../core/pageBridge'

/** What was told already, by plugin: what fails whenever it is drawn would be told without end. */
const told = new Map<string, Set<string>>()

/** The one way for what a plugin does wrong: into the log, and to the plugin manager, with the name of this window. */
export function tellPluginFault(pluginId: string, failure: string, ...cause: unknown[]): void {
	const message = [failure, ...cause.map(errorText)].join(': ')
	const known = told.get(pluginId) ?? new Set()
	if (known.has(message)) return
	told.set(pluginId, known.add(message))
	console.error(`[plugin:${pluginId}] ${failure}`, ...cause)
	if (getBridgeChannels()) ipcClient.plugins.tellFault.emit({ pluginId, window: document.title, message })
}

/** Runs code of a plugin whose failure is nobody else's. */
export async function attemptFor(pluginId: string, name: string, run: () => unknown): Promise<void> {
	try {
		await run()
	} catch (error) {
		tellPluginFault(pluginId, `${name} threw`, error)
	}
}

/** It gets another chance. */
export const forgetPluginFaults = (pluginId: string): void => void told.delete(pluginId)
