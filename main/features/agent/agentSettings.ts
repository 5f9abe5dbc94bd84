/*
 * Reads and saves the user's agent settings as one JSON file. Both directions use the same schema
 * and return the settings with the app's default folder added, which itself is never written to
 * the file.
 */
import { stat } from 'node:fs/promises'
import * as z from 'zod'
import { type AgentSettings, definedOnly, Failure, reason } from '#shared'
import { readJsonValue, writeJsonFile } from '../../core/jsonFile'
import { agentSettingsFile, defaultAgentWorkspaceDir } from '../../core/paths'

const text = z.string().min(1).optional()
const flag = z.boolean().optional()

export const AgentSettingsInput = z.object({
	defaultCliId: text,
	defaultModel: text,
	workspaceDir: text,
	autoApprovePermissions: flag,
	autoRunChains: flag,
})
type AgentSettingsInput = z.output<typeof AgentSettingsInput>

const withDefaultDir = (settings: AgentSettingsInput): AgentSettings => ({
	...definedOnly(settings),
	defaultWorkspaceDir: defaultAgentWorkspaceDir,
})

export async function readAgentSettings(): Promise<AgentSettings> {
	// The stored settings are valid only as a whole: a single bad value, such as an empty
	// `defaultModel`, makes the parse fail, and all of them then count as unset.
	return withDefaultDir(AgentSettingsInput.safeParse(await readJsonValue(agentSettingsFile)).data ?? {})
}

/** Replaces all stored settings, so a setting that is missing here is removed. */
export async function saveAgentSettings(settings: AgentSettingsInput): Promise<AgentSettings> {
	const { workspaceDir: folder } = settings
	if (folder) {
		// Any error of `stat` counts as a missing folder, not just a wrong path.
		const found = await stat(folder).catch(() => undefined)
		if (!found) throw new Failure(reason('workspaceMissing', { folder }))
		if (!found.isDirectory()) throw new Failure(reason('workspaceNoFolder', { folder }))
	}
	await writeJsonFile(agentSettingsFile, settings)
	return withDefaultDir(settings)
}
