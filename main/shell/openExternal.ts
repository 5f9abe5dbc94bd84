import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { findChromium } from './chromium'
import { findProgram } from './findProgram'

/**
 * Opens an address in the system's browser. Where the system has no command for that, the Chromium that
 * shows the app opens it, in a profile of its own. The caller decides which addresses may be opened.
 */
export async function openExternal(url: string, profilesDir: string): Promise<void> {
	const [program, ...args] = openingCommand(url, profilesDir)
	await new Promise<void>((resolve, reject) => {
		const child = spawn(program, args, { stdio: 'ignore', detached: true })
		child.once('error', reject)
		child.once('spawn', resolve)
		child.unref()
	})
}

function openingCommand(url: string, profilesDir: string): [string, ...string[]] {
	if (process.platform === 'darwin') return ['open', url]
	if (process.platform === 'win32') return ['rundll32', 'url.dll,FileProtocolHandler', url]
	const opener = findProgram('xdg-open')
	if (opener) return [opener, url]
	const root = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []
	return [
		findChromium(),
		`--user-data-dir=${join(profilesDir, 'outside')}`,
		'--no-first-run',
		'--no-default-browser-check',
		...root,
		url,
	]
}
