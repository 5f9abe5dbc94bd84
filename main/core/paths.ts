import { homedir } from 'node:os'
import { join } from 'node:path'

/** The paths of files and folders in the user's data folder. Nothing here touches the disk. */

function userDataRoot(): string {
	if (process.env.VELLORA_USER_DATA) return process.env.VELLORA_USER_DATA
	if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support', 'Vellora')
	if (process.platform === 'win32') {
		return join(process.env.APPDATA || join(homedir(), 'AppData', 'Roaming'), 'Vellora')
	}
	return join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'Vellora')
}

export const userDataDir = userDataRoot()
const inUserData = (name: string): string => join(userDataDir, name)

export const agentChatsDir = inUserData('agent-chats')
export const agentChainsFile = inUserData('agent-chains.json')
export const agentPlansFile = inUserData('agent-plans.json')
export const agentProcessesFile = inUserData('agent-processes.json')
export const agentSessionsFile = inUserData('agent-sessions.json')
export const agentSettingsFile = inUserData('agent-settings.json')
/**
 * The folder where agents work by default. They can change everything in it, so it isn't the data folder itself, which
 * holds keys.
 */
export const defaultAgentWorkspaceDir = inUserData('agent-workspace')
export const assetsDir = inUserData('assets')
export const assetIndexFile = inUserData('asset-index.json')
export const assetThumbsDir = inUserData('asset-thumbs')
export const attributionFile = inUserData('attribution.json')
export const authFile = inUserData('auth.json')
export const canvasBoardFile = inUserData('canvas.json')
export const canvasProjectsFile = inUserData('projects-and-canvases.json')
export const canvasSnapshotsDir = inUserData('canvas-snapshots')
export const enabledPluginsFile = inUserData('enabled-plugins.json')
export const jobsDbFile = inUserData('jobs.db')
/** By this file the app notices that the data folder is a copy. */
export const folderMarkFile = inUserData('folder-mark.txt')
/** Jobs whose canvas or project was deleted or cleared before their result had arrived there. */
export const orphanedJobsFile = inUserData('orphaned-jobs.json')
/** The job list of earlier releases, and its name after it was copied into `jobsDbFile`. */
export const jobsFile = inUserData('jobs.json')
export const jobsMigratedFile = inUserData('jobs.migrated.json')
export const localeFile = inUserData('locale.json')
export const onboardingFile = inUserData('onboarding.json')
/** One folder a plugin, named by its id. */
export const pluginsDir = inUserData('plugins')
export const pluginDataDir = inUserData('plugin-data')
export const pluginSecretsDir = inUserData('plugin-secrets')
export const pluginKeysFile = inUserData('plugin-keys.json')
export const promptDraftsFile = inUserData('prompt-drafts.json')
export const providersFile = inUserData('providers.json')
/** The user's accounts at the web sites of vendors, such as Doubao. Vellora's own are in `webAccountsFile`. */
export const providerSessionsFile = inUserData('provider-sessions.json')
/** The user's accounts at publishing platforms, with their tags. */
export const publishAccountsFile = inUserData('publish-accounts.json')
/** Models that a provider no longer offers, each with the model that replaces it. */
export const replacedModelsFile = inUserData('replaced-models.json')
export const routesFile = inUserData('ai-routes.json')
/** Names the plugin whose code is running in the main process. */
export const runningPluginFile = inUserData('running-plugin.txt')
export const openUploadsFile = inUserData('open-uploads.json')
export const formerPlacesFile = inUserData('former-storage-places.json')
export const storageFile = inUserData('cloud-storage.json')
/** Two files a project. */
export const storyboardsDir = inUserData('storyboards')
/**
 * The storyboard that all projects shared in earlier releases, and its scripts. The app never changes these files. They
 * are deleted when the user deletes a project that has a copy of them.
 */
export const singleStoryboardFile = inUserData('projects.json')
export const singleScriptsFile = inUserData('scripts.json')
export const stylesFile = inUserData('styles.json')
export const telemetryFile = inUserData('telemetry.json')
export const themePrefsFile = inUserData('theme-prefs.json')
export const updateSettingsFile = inUserData('update-settings.json')
/** The versions of the app that updates have brought. */
export const versionsDir = inUserData('versions')
export const webAccountsFile = inUserData('web-accounts.json')

export const canvasBoardFileOf = (canvasId: string): string => {
	assertSafeIdSegment(canvasId)
	return inUserData(`canvas-${canvasId}.json`)
}

const inStoryboards = (projectId: string, ending: string): string =>
	join(storyboardsDir, encodeURIComponent(projectId).replaceAll('.', '%2E') + ending)
export const storyboardFileOf = (projectId: string): string => inStoryboards(projectId, '.json')
export const scriptsFileOf = (projectId: string): string => inStoryboards(projectId, '.scripts.json')

/** The project whose scripts a file of this name holds; nothing for other files. */
export const projectIdOfScriptsFile = (name: string): string | undefined => {
	const encoded = /^(.+)\.scripts\.json$/.exec(name)?.[1]
	return encoded && decodeURIComponent(encoded)
}

/** The canvas whose board a file of this name holds; nothing for other files. */
export const canvasIdOfBoardFile = (name: string): string | undefined => /^canvas-(.+)\.json$/.exec(name)?.[1]

/** The names of all backups of a damaged file begin with this, followed by the time. */
export const backupPrefixOf = (path: string): string => `${path}.corrupt-`

/** A new path for the backup of a damaged or unreadable file. */
export const backupPathOf = (path: string): string =>
	`${backupPrefixOf(path)}${new Date().toISOString().replace(/[:.]/g, '-')}`

/** When the backup with this name was made, in milliseconds since 1970. `undefined` for other files. */
export function setAsideAt(name: string): number | undefined {
	const [, day, hour, minute, second] = /\.corrupt-(\d{4}-\d\d-\d\d)T(\d\d)-(\d\d)-(\d\d)/.exec(name) ?? []
	return day === undefined ? undefined : Date.parse(`${day}T${hour}:${minute}:${second}Z`)
}

/** May this id be one file or folder name? */
export const isSafeIdSegment = (id: string): boolean => id !== '' && id !== '.' && id !== '..' && !/[/\\\0]/.test(id)

export function assertSafeIdSegment(id: string): void {
	if (!isSafeIdSegment(id)) throw new Error(`Unsafe id: ${JSON.stringify(id)}`)
}
