import { realpathSync, rmSync, writeFileSync } from 'node:fs'
import { Session } from 'node:inspector'
import { relative, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parentPort } from 'node:worker_threads'
import { pluginsDir, runningPluginFile } from '../../core/paths'

/**
 * The main process counts as blocked after so many seconds without a message. The ticks of a timer are counted, because
 * a clock may run on while the computer sleeps.
 */
const PATIENCE_S = 5

let missed = 0
let isNamed = false

parentPort?.on('message', () => {
	missed = 0
	if (isNamed) rmSync(runningPluginFile, { force: true })
	isNamed = false
})

setInterval(() => {
	missed++
	if (missed === PATIENCE_S) nameBlocker()
}, 1000)

/** Interrupts the main process for a moment. If it is running code of a plugin, the file then names this plugin. */
function nameBlocker(): void {
	const session = new Session()
	const urls = new Map<string, string>()
	session.on('Debugger.scriptParsed', ({ params }) => urls.set(params.scriptId, params.url))
	session.on('Debugger.paused', ({ params }) => {
		const running = params.callFrames.map(({ location }) => pluginOf(urls.get(location.scriptId)))
		const id = running.find((one) => one !== undefined)
		try {
			if (id) writeFileSync(runningPluginFile, id, { flag: 'wx' })
			isNamed = id !== undefined
		} catch {
			// `runPluginCode` has written the file already, or the disk is full.
		}
		// Lets the main process go on.
		session.disconnect()
	})
	session.connectToMainThread()
	session.post('Debugger.enable')
	session.post('Debugger.pause')
}

function pluginOf(url = ''): string | undefined {
	if (!url.startsWith('file:')) return undefined
	const [id] = relative(realpathSync(pluginsDir), fileURLToPath(url)).split(sep)
	return id === '..' ? undefined : id
}
