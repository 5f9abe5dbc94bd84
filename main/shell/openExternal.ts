import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { findChromium } from './chromium'

/** A command that still runs after this time counts as successful for now, because some only end with the browser. */
const HAS_STARTED_AFTER_MS = 3000
/** If a command fails later than this, that is ignored, because the user may just have closed the browser. */
const MAY_FAIL_WITHIN_MS = 60_000

/**
 * Opens an address in the system's browser. Where the system has none that starts, the Chromium that shows the app
 * opens it, in a profile of its own. The caller decides which addresses may be opened.
 */
export async function openExternal(url: string, profilesDir: string): Promise<void> {
	const openOwn = async () => {
		if (!(await within(HAS_STARTED_AFTER_MS, run(ownBrowser(url, profilesDir))))) {
			throw new Error('No browser could be started')
		}
	}
	const system = run(systemCommand(url))
	if (!(await within(HAS_STARTED_AFTER_MS, system))) return await openOwn()
	within(MAY_FAIL_WITHIN_MS - HAS_STARTED_AFTER_MS, system)
		.then((isOpen) => (isOpen ? undefined : openOwn()))
		.catch((error) => console.error('[shell]', error))
}

/** Opens an address, or an empty tab, in the user's own profile of the browser that shows the app. */
export async function openInUsersProfile(url?: string): Promise<void> {
	const isOpen = await within(HAS_STARTED_AFTER_MS, run([findChromium(), ...(url ? [url] : [])]))
	if (!isOpen) throw new Error('The other browser could not be started')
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

/** Says whether the program has ended well. */
function run([program = '', ...args]: string[]): Promise<boolean> {
	return new Promise((resolve) => {
		const child = spawn(program, args, { stdio: 'ignore', detached: true })
		child.once('error', () => resolve(false))
		child.once('exit', (code) => resolve(code === 0))
		child.unref()
	})
}

/** Resolves to `true` if the program ends well, or still runs after this time. */
const within = (timeoutMs: number, ended: Promise<boolean>): Promise<boolean> =>
	Promise.race([ended, new Promise<true>((resolve) => void setTimeout(resolve, timeoutMs, true).unref())])
