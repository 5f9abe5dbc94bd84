import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { CdpConnection } from './cdp'
import { findProgram } from './findProgram'

const PROGRAMS: Partial<Record<NodeJS.Platform, string[]>> = {
	linux: ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'],
	darwin: [
		'/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
		'/Applications/Chromium.app/Contents/MacOS/Chromium',
		'/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
	],
	win32: [
		'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
		'C:\\Program Files (x86)\\Google\\Chrome\\Application\\chrome.exe',
		'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
	],
}

export const findChromium = (): string => {
	const program = findProgram(
		...(process.env.CHROMIUM_PATH ? [process.env.CHROMIUM_PATH] : (PROGRAMS[process.platform] ?? [])),
	)
	if (!program) throw new Error('No Chromium, Chrome or Edge was found. Install one, or name it in CHROMIUM_PATH.')
	return program
}

export const hasDisplay = (): boolean =>
	process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

const isRoot = process.getuid?.() === 0

export interface LaunchOptions {
	profileDir: string
	headless: boolean
	startUrl: string
	size: { width: number; height: number }
	gpu: boolean
	/** Arguments of the app's own command line that are meant for the browser. */
	extraArgs: string[]
}

export interface Chromium {
	cdp: CdpConnection
	process: ChildProcess
	/** Opens one more app window in the running browser. */
	openWindow(startUrl: string): void
}

/** What a browser offers on any page and an app's window must not: to translate it, to remember its fields. */
const PREFERENCES = {
	translate: { enabled: false },
	credentials_enable_service: false,
	autofill: { profile_enabled: false, credit_card_enabled: false },
}

function prepareProfile(profileDir: string): void {
	const file = join(profileDir, 'Default', 'Preferences')
	if (existsSync(file)) return
	mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
	writeFileSync(file, JSON.stringify(PREFERENCES))
}

export function launchChromium(options: LaunchOptions): Chromium {
	const program = findChromium()
	prepareProfile(options.profileDir)
	const shared = [
		`--user-data-dir=${options.profileDir}`,
		'--no-first-run',
		'--no-default-browser-check',
		// Only root needs this pair; the second keeps away the bar that warns of the first.
		...(isRoot ? ['--no-sandbox', '--test-type'] : []),
	]
	const args = [
		...shared,
		'--remote-debugging-pipe',
		'--disable-background-networking',
		'--disable-component-update',
		'--disable-sync',
		'--disable-quic',
		'--hide-crash-restore-bubble',
		// A page kept for "back" would never say that it is gone, and a reloaded one only after its road is closed.
		'--disable-features=BackForwardCache,RenderDocument,Translate,MediaRouter,AutofillServerCommunication',
		...(options.gpu ? [] : ['--disable-gpu']),
		...options.extraArgs,
		`--window-size=${options.size.width},${options.size.height}`,
		// Also without a display: a browser window with tabs and toolbars would cost each start a fifth more.
		`--app=${options.startUrl}`,
		...(options.headless ? ['--headless=new'] : []),
	]
	// A process group of its own: Ctrl+C in the terminal reaches the app alone, which then closes the pages in order.
	const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'], detached: true })
	const [, , , toBrowser, fromBrowser] = child.stdio as unknown as [null, null, null, Writable, Readable]
	return {
		cdp: new CdpConnection(toBrowser, fromBrowser),
		process: child,
		openWindow: (startUrl) => {
			spawn(program, [...shared, `--app=${startUrl}`], { stdio: 'ignore', detached: true })
				.on('error', (error) => console.error('[shell] a window could not be opened:', error))
				.unref()
		},
	}
}
