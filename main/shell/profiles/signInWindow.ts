import { spawn } from 'node:child_process'
import { findChromium, profileArgs, SILENCE } from '../chromium'
import { closeGently, hasWindow } from './processes'
import { PROFILE_ARGS, prepareOwnProfile } from './profileBrowser'
import type { PageSize } from './webPage'

interface SignInOptions {
	profileDir: string
	url: string
	size: PageSize
	/** There is no display: only a driver can see it. */
	isHeadless: boolean
	args: string[]
}

export interface SignInWindow {
	/** Resolves when its browser has ended, so that all it was told is written. */
	closed: Promise<void>
	close(): void
}

const LOOK_EVERY_MS = 1_000

/** An ordinary browser that nothing drives: sites turn people away when a program sits in it. */
export function openSignInWindow({ profileDir, url, size, isHeadless, args }: SignInOptions): SignInWindow {
	prepareOwnProfile(profileDir)
	const browser = spawn(
		findChromium(),
		[
			...profileArgs(profileDir),
			...SILENCE,
			...PROFILE_ARGS,
			...args,
			...(isHeadless ? ['--headless=new'] : []),
			`--window-size=${size.width},${size.height}`,
			url,
		],
		{ stdio: 'ignore', detached: true },
	)
	const close = () => browser.pid !== undefined && closeGently(browser.pid)
	const closed = new Promise<void>((resolve, reject) => {
		browser.once('error', reject)
		browser.once('exit', () => resolve())
	})
	if (process.platform === 'darwin') endWithLastWindow(browser.pid, closed)
	return { closed, close }
}

/** On a Mac a browser stays when its last window is closed. */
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
