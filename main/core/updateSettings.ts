/*
 * Keeps the choice of updates in a JSON file and derives the release channel from it. Nothing is
 * cached: each call reads the file again.
 */
import { queueFileTask } from './fileQueue'
import { readJsonValue, replaceJsonFile } from './jsonFile'
import { updateSettingsFile } from './paths'

export type UpdateChannel = 'stable' | 'beta'

export interface UpdateSettings {
	autoUpdate: boolean
	beta: boolean
}

/** Without a readable file: look for updates at start, stable releases only. */
export async function readUpdateSettings(): Promise<UpdateSettings> {
	const stored = ((await readJsonValue(updateSettingsFile)) ?? {}) as Partial<Record<keyof UpdateSettings, unknown>>
	// Values of a wrong type fall back to the defaults: `autoUpdate: 'no'` gives `true`, and
	// `beta: 1` gives `false`.
	return { autoUpdate: stored.autoUpdate !== false, beta: stored.beta === true }
}

export function changeUpdateSettings(change: Partial<UpdateSettings>): Promise<void> {
	// The old settings are read inside the task, so a change that was written while this one
	// waited isn't lost.
	return queueFileTask(updateSettingsFile, async () => {
		const settings = { ...(await readUpdateSettings()), ...change }
		await replaceJsonFile(updateSettingsFile, settings)
	})
}

export const currentChannel = async (): Promise<UpdateChannel> =>
	(await readUpdateSettings()).beta ? 'beta' : 'stable'
