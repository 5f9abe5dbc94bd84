import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PluginManifest } from '#shared'
import { replaceFile } from '../../core/jsonFile'
import { enablePluginIdForThisRun } from './enabledPlugins'
import { pluginDirFor } from './manifest'
import { announce, inTurn } from './pluginChanges'

interface DevPlugin {
	id: string
	name: string
	description?: string
	code: string
}

/** Stores code from the playground as a plugin, and enables that plugin only until the app ends. */
export const saveDevPlugin = ({ id, name, code, ...given }: DevPlugin): Promise<PluginManifest> =>
	inTurn(id, async () => {
		const folder = pluginDirFor(id)
		const version = nextVersion(await readFile(join(folder, 'manifest.json'), 'utf8').catch(() => '{}'))
		const description = given.description ?? 'Hot Playground dev plugin'
		const manifest = { id, name, version, description, main: 'main.js', trust: 'trusted' }
		await replaceFile(join(folder, 'manifest.json'), `${JSON.stringify(manifest, null, 2)}\n`)
		await replaceFile(join(folder, 'main.js'), isModule(code) ? code : buildPlaygroundPluginSource(code))
		return await announce(manifest, enablePluginIdForThisRun)
	})

/** Raises the plugin's version each time, because windows load a plugin again only if its version has changed. */
function nextVersion(storedManifest: string): string {
	try {
		const parts = String(JSON.parse(storedManifest).version).split('.').map(Number)
		const [major, minor, patch] = parts
		return parts.length === 3 && parts.every(Number.isFinite) ? `${major}.${minor}.${patch! + 1}` : '0.0.1'
	} catch {
		return '0.0.1'
	}
}

/** Whether the code is a complete plugin module, like the `main.js` of the demo, instead of only a function's body. */
const isModule = (code: string): boolean => /^export default\b/m.test(code)

/** The code becomes the body of an async function, so it may use `await` and `return`. */
const buildPlaygroundPluginSource = (code: string): string => `// Made by the hot playground: don't edit this file.
// What is typed there is saved into this folder through \`plugins.saveDevPlugin\`.
// It runs as a real plugin in every window. \`api\` has the functions of earlier playgrounds;
// those that no longer exist only show a notice.
const { VelloraPlugin, createPlaygroundApi } = window.Vellora

export default class PlaygroundPlugin extends VelloraPlugin {
	async onload() {
		const api = await createPlaygroundApi(this.app)
		this.api = api
		try {
			await (async () => {
${code}
			})()
		} catch (error) {
			if (typeof api?.notify === 'function') api.notify('playground error: ' + error, 'error')
			else console.error('[playground]', error)
		}
	}
}
`
