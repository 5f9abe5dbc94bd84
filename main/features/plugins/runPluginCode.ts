import { rmSync, writeFileSync } from 'node:fs'
import { runningPluginFile } from '../../core/paths'

/**
 * Runs code of a plugin in this process. Until the code returns, a file names the plugin. If the code never ends or ends
 * the app, the file stays, and the next start disables the plugin.
 */
export function runPluginCode<Result>(id: string, run: () => Result): Result {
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
