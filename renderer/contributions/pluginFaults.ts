import { errorText } from '#shared'
import { ipcClient } from '../core/ipcClient'
import { getBridgeChannels } from '../core/pageBridge'

/**
 * The errors that were reported, by plugin. Each is reported only once, because a component may fail whenever it is
 * drawn.
 */
const told = new Map<string, Set<string>>()

/** Reports an error of a plugin to the log and to the plugin manager, with the name of this window. */
export function tellPluginFault(pluginId: string, failure: string, ...cause: unknown[]): void {
	const message = [failure, ...cause.map(errorText)].join(': ')
	const known = told.get(pluginId) ?? new Set()
	if (known.has(message)) return
	told.set(pluginId, known.add(message))
	console.error(`[plugin:${pluginId}] ${failure}`, ...cause)
	if (getBridgeChannels()) ipcClient.plugins.tellFault.emit({ pluginId, window: document.title, message })
}

/** Runs code of a plugin. If the code throws, the error is reported and the caller goes on. */
export async function attemptFor(pluginId: string, name: string, run: () => unknown): Promise<void> {
	try {
		await run()
	} catch (error) {
		tellPluginFault(pluginId, `${name} threw`, error)
	}
}

/** Lets errors be reported again. Called before the plugin is loaded anew. */
export const forgetPluginFaults = (pluginId: string): void => void told.delete(pluginId)
