import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { findChromium } from './chromium'

/** Whoever still runs by then shows a page: some commands end only together with the browser. */
const HAS_STARTED_AFTER_MS = 3000

/**
 * Opens an address in the system's browser. Where the system has none that starts, the Chromium that shows the app
 * opens it, in a profile of its own. The caller decides which addresses may be opened.
 */
export async function openExternal(url: string, profilesDir: string): Promise<void> {
	const isOpen = (await hasStarted(systemCommand(url))) || (await hasStarted(ownBrowser(url, profilesDir)))
	if (!isOpen) throw new Error('No browser could be started')
}

function systemCommand(url: string): string[] {
	if (process.platform === 'darwin') return ['open', url]
	if (process.platform === 'win32') return ['rundll32', 'url.dll,FileProtocolHandler', url]
	return ['xdg-open', url]
}

function ownBrowser(url: string, profilesDir: string): string[] {
	const root = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []
	const profile = `--user-data-dir=${join(profilesDir, 'outside')}`
	return [findChromium(), profile, '--no-first-run', '--no-default-browser-check', ...root, url]
}

function hasStarted([program = '', ...args]: string[]): Promise<boolean> {
	return new Promise((resolve) => {
		const child = spawn(program, args, { stdio: 'ignore', detached: true })
		const waiting = setTimeout(resolve, HAS_STARTED_AFTER_MS, true)
		const settle = (isStarted: boolean) => {
			clearTimeout(waiting)
			resolve(isStarted)
		}
		child.once('error', () => settle(false))
		child.once('exit', (code) => settle(code === 0))
		child.unref()
	})
}
