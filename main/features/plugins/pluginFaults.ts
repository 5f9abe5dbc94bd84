import { isDeepStrictEqual } from 'node:util'
import * as z from 'zod'
import { broadcast } from '../../ipc/push'

export const PluginFault = z.object({
	pluginId: z.string(),
	/** The title of the window where it happened. */
	window: z.string(),
	message: z.string(),
})
export type PluginFault = z.infer<typeof PluginFault>

const MOST_KEPT = 100

/** The latest errors of plugins. When a plugin is enabled, its earlier errors are removed. */
let faults: readonly PluginFault[] = []

export const listPluginFaults = (): readonly PluginFault[] => faults

export function addPluginFault(fault: PluginFault): void {
	if (faults.some((known) => isDeepStrictEqual(known, fault))) return
	faults = [...faults, fault].slice(-MOST_KEPT)
	broadcast('vellora:plugin:fault')
}

export function forgetPluginFaults(id: string): void {
	faults = faults.filter(({ pluginId }) => pluginId !== id)
}
