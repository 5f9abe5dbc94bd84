import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { appDir } from '../../core/appDir'
import { runningPluginFile } from '../../core/paths'

let isWatched = false

/**
 * Runs code of a plugin in this process. Until the code returns, a file names the plugin. If the code never ends or ends
 * the app, the file stays, and the next start disables the plugin.
 */
export function runPluginCode<Result>(id: string, run: () => Result): Result {
	if (!isWatched) watch()
	try {
		writeFileSync(runningPluginFile, id)
	} catch {
		// The disk may be full. The plugin can run all the same.
	}
	try {
		return run()
	} finally {
		rmSync(runningPluginFile, { force: true })
	}
}

/** Starts a thread that writes the same file if a plugin blocks this process later, after an `await` or in a timer. */
function watch(): void {
	isWatched = true
	const watcher = new Worker(join(appDir, 'dist/plugin-watcher/hangWatcher.js'))
	watcher.unref()
	watcher.on('error', (error) => console.error('[plugins] nothing watches for plugins that hang:', error))
	setInterval(() => watcher.postMessage('alive'), 1000).unref()
}
