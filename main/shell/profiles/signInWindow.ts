import { spawn } from 'node:child_process'
import { browserEnv, findChromium, profileArgs, SILENCE } from '../chromium'
import { closeGently, hasWindow } from './processes'
import type { ProfileOptions } from './profile'
import { PROFILE_ARGS, prepareOwnProfile } from './profileBrowser'
import { proxyArgs } from './proxy'
import type { PageSize } from './webPage'

interface SignInOptions extends ProfileOptions {
	url: string
	size: PageSize
}

export interface SignInWindow {
	/** Resolves when the browser has ended. Until then it may still be storing its data. */
	closed: Promise<void>
	close(): void
}

const LOOK_EVERY_MS = 1_000

/** Opens an ordinary browser that the app doesn't control, because some sites refuse sign-ins in controlled ones. */
export function openSignInWindow(options: SignInOptions): SignInWindow {
	const { profileDir, url, size, isHeadless, args, proxy = {} } = options
	prepareOwnProfile(profileDir)
	const browser = spawn(
		findChromium(),
		[
			...profileArgs(profileDir),
			...SILENCE,
			...PROFILE_ARGS,
			...args,
			...proxyArgs(proxy),
			...(isHeadless ? ['--headless=new'] : []),
			`--window-size=${size.width},${size.height}`,
			url,
		],
		{ stdio: 'ignore', env: browserEnv(), detached: true },
	)
	const close = () => browser.pid !== undefined && closeGently(browser.pid)
	const closed = new Promise<void>((resolve, reject) => {
		browser.once('error', reject)
		browser.once('exit', () => resolve())
	})
	if (process.platform === 'darwin') endWithLastWindow(browser.pid, closed)
	return { closed, close }
}

/** Ends the browser when its last window is closed, because on macOS it would keep running. */
function endWithLastWindow(pid: number | undefined, closed: Promise<void>): void {
	let hasShown = false
	const looking = setInterval(async () => {
		if (pid === undefined) return
		const isShown = await hasWindow(pid)
		if (hasShown && !isShown) closeGently(pid)
		hasShown ||= isShown
	}, LOOK_EVERY_MS)
	closed.finally(() => clearInterval(looking)).catch(() => {})
}
