import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { PUBLISH_PLUGIN_ID } from '#shared'
import { appDir } from '../../core/appDir'
import { replaceFile } from '../../core/jsonFile'
import { enablePluginId } from './enabledPlugins'
import { pluginDirFor } from './manifest'
import { inTurn } from './pluginChanges'

const sourceDir = (): string =>
	process.env.VELLORA_PUBLISH_ADAPTERS_SRC || join(appDir, 'dist/plugins/publish-adapters')

/** Installs the plugin that fills in the platforms' upload pages, or updates an older version of it, and enables it. */
export async function seedPublishAdaptersPlugin(): Promise<void> {
	const manifest = await readManifest(sourceDir())
	if (!manifest?.version) return console.warn('[plugins] publish-adapters seed skipped: examples source missing')
	const source = await readFile(join(sourceDir(), 'main.js'), 'utf8').catch(() => undefined)
	if (source === undefined)
		return console.warn('[plugins] publish-adapters seed skipped: main.js not built (npm start builds it)')
	await inTurn(PUBLISH_PLUGIN_ID, async () => {
		const folder = pluginDirFor(PUBLISH_PLUGIN_ID)
		const installed = (await readManifest(folder))?.version
		const isCurrent = installed && !isOlder(installed, manifest.version)
		if (!isCurrent) {
			await replaceFile(join(folder, 'main.js'), source)
			// The manifest is written last, so that an installation that was cut off is repeated at the next start.
			await replaceFile(join(folder, 'manifest.json'), JSON.stringify(manifest, null, 2))
			console.log(`[plugins] publish-adapters seeded: v${manifest.version}`)
		}
		await enablePluginId(PUBLISH_PLUGIN_ID)
	})
}

async function readManifest(folder: string): Promise<{ version: string } | undefined> {
	try {
		return JSON.parse(await readFile(join(folder, 'manifest.json'), 'utf8'))
	} catch {
		return undefined
	}
}

/** Whether `version` is older than `than`. The comparison ends with `false` at a part that isn't a number. */
function isOlder(version: string, than: string): boolean {
	const [parts, others] = [version, than].map((text) => text.split('.').map(Number)) as [number[], number[]]
	const length = Math.max(parts.length, others.length)
	const at = Array.from({ length }, (_, index) => index).find((index) => (parts[index] ?? 0) !== (others[index] ?? 0))
	return at !== undefined && (parts[at] ?? 0) < (others[at] ?? 0)
}
