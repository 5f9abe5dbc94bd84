import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import {
	closeSync,
	mkdirSync,
	openSync,
	readFileSync,
	readlinkSync,
	readSync,
	realpathSync,
	rmSync,
	writeFileSync,
} from 'node:fs'
import { hostname } from 'node:os'
import { basename, dirname, join } from 'node:path'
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

export class NoBrowser extends Error {
	constructor() {
		super('No Chromium, Chrome or Edge was found. Install one, or name it in CHROMIUM_PATH.')
	}
}

export function findChromium(): string {
	const named = process.env.CHROMIUM_PATH
	const found = (named ? [named] : (PROGRAMS[process.platform] ?? [])).map((name) => findProgram(name))
	const program = found.find((path) => path && !isSnap(path))
	if (!program) throw new NoBrowser()
	return program
}

/** A snap may not open hidden folders of the home, where the app's data lies. Some only stand behind a script. */
function isSnap(program: string): boolean {
	if (process.platform !== 'linux') return false
	if (basename(realpathSync(program)) === 'snap') return true
	const file = openSync(program, 'r')
	const start = Buffer.alloc(4096)
	readSync(file, start)
	closeSync(file)
	return start.includes('/snap/bin/')
}

export const hasDisplay = (): boolean =>
	process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

const isRoot = process.getuid?.() === 0

export interface LaunchOptions {
	/** By it, docks find the app's icon. */
	name: string
	profileDir: string
	headless: boolean
	startUrl: string
	size: { width: number; height: number }
	gpu: boolean
	/** Where the browser finds the app's own hosts. */
	hostRules: string
	/** Arguments of the app's own command line that are meant for the browser. */
	extraArgs: string[]
}

/** A browser that takes commands. */
export interface DrivenBrowser {
	cdp: CdpConnection
	process: ChildProcess
	/** Rejects once the browser has ended or could not be started. */
	ended: Promise<never>
}

export interface Chromium extends DrivenBrowser {
	/** Has the running browser open one more app window. */
	openWindow(startUrl: string): Promise<void>
}

export class BrowserEnded extends Error {
	constructor(
		readonly code: number | null,
		readonly signal: string | null,
	) {
		super(`The browser has ended (${signal ?? `code ${code}`})`)
	}
}

const HAND_OVER_MS = 15_000

/** What a browser offers on any page and an app's window must not: to translate it, to remember its fields. */
export const PREFERENCES = {
	translate: { enabled: false },
	credentials_enable_service: false,
	autofill: { profile_enabled: false, credit_card_enabled: false },
}

export function prepareProfile(profileDir: string, preferences: object = PREFERENCES): void {
	removeForeignLock(profileDir)
	const file = join(profileDir, 'Default', 'Preferences')
	if (isJson(file)) return
	mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
	writeFileSync(file, JSON.stringify(preferences))
}

/** A file that a full disk or a power cut has left half-written is none: the browser would complain of it to the user. */
function isJson(file: string): boolean {
	try {
		JSON.parse(readFileSync(file, 'utf8'))
		return true
	} catch {
		return false
	}
}

/**
 * The browser refuses a profile that was open on another computer, or on this one under its old name, when the power went.
 * A profile that was copied while it was open would open in the browser of the original.
 */
function removeForeignLock(profileDir: string): void {
	const lock = join(profileDir, 'SingletonLock')
	try {
		const [, host, pid = ''] = /^(.*)-(\d+)$/.exec(readlinkSync(lock)) ?? []
		if (host !== hostname() || hasOtherProfile(pid, profileDir)) rmSync(lock)
	} catch {
		// There is none.
	}
}

function hasOtherProfile(pid: string, profileDir: string): boolean {
	const { status, stdout } = spawnSync('ps', ['-ww', '-o', 'args=', '-p', pid], { encoding: 'utf8' })
	return status === 0 && !stdout.includes(`--user-data-dir=${profileDir}`)
}

/** What calls the browser's maker, or offers to. */
export const CALLING_FEATURES = [
	'Translate',
	'MediaRouter',
	'AutofillServerCommunication',
	'NetworkTimeServiceQuerying',
	'OptimizationHints',
]

const UNWANTED_FEATURES = [
	// A page kept for "back" would never say that it is gone, and a reloaded one only after its road is closed.
	'BackForwardCache',
	'RenderDocument',
	// It compiles each module anew while that loads, in place of taking the compiled one from the cache.
	'ScriptStreaming',
	...CALLING_FEATURES,
]

/** Nobody answers here. */
const NOWHERE = 'http://127.0.0.1:9'

/** A browser asks its maker for the time, updates and accounts at each start; nobody has agreed to that here. */
export const SILENCE = [
	'--disable-background-networking',
	'--disable-component-update',
	'--disable-sync',
	'--disable-extensions',
	'--simulate-outdated-no-au',
	`--component-updater=url-source=${NOWHERE}`,
	`--gaia-url=${NOWHERE}`,
]

/** What every browser of ours begins with. */
export const profileArgs = (profileDir: string): string[] => [
	`--user-data-dir=${profileDir}`,
	'--no-first-run',
	'--no-default-browser-check',
	// With the system's keyring it would show nothing until people have typed their password, and one start without it
	// would delete all cookies.
	'--password-store=basic',
	// Root does without the sandbox; the other keeps away the bar that warns of it.
	...(isRoot ? ['--no-sandbox', '--test-type'] : []),
]

export function launchChromium(options: LaunchOptions): Chromium {
	const program = findChromium()
	prepareProfile(options.profileDir)
	// Keeps away the bar that warns of our host rules.
	const shared = [...profileArgs(options.profileDir), '--test-type']
	const args = [
		...shared,
		`--class=${options.name}`,
		`--host-resolver-rules=${options.hostRules}`,
		...SILENCE,
		'--disable-quic',
		'--hide-crash-restore-bubble',
		`--disable-features=${UNWANTED_FEATURES}`,
		// Fields for a time write it as in the page's language, not in that of the system.
		'--enable-blink-features=LangAttributeAwareFormControlUI',
		...(options.gpu ? [] : ['--disable-gpu']),
		...options.extraArgs,
		`--window-size=${options.size.width},${options.size.height}`,
		// Also without a display: a browser window with tabs and toolbars would cost each start a fifth more.
		`--app=${options.startUrl}`,
		...(options.headless ? ['--headless=new'] : []),
	]
	return {
		...startDriven(program, args),
		openWindow: (startUrl) => handOver(program, [...shared, `--app=${startUrl}`]),
	}
}

export function startDriven(program: string, args: string[]): DrivenBrowser {
	// A process group of its own: Ctrl+C in the terminal reaches the app alone, which then closes the pages in order.
	const child = spawn(program, ['--remote-debugging-pipe', ...args], {
		stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
		detached: true,
	})
	const [, , , toBrowser, fromBrowser] = child.stdio as unknown as [null, null, null, Writable, Readable]
	const ended = new Promise<never>((_, reject) => {
		child.once('error', reject)
		child.once('exit', (code, signal) => reject(new BrowserEnded(code, signal)))
	})
	return { cdp: new CdpConnection(toBrowser, fromBrowser), process: child, ended }
}

/** It closes its pages first; killed, it would lose what it has not written yet. */
export async function closeBrowser({ cdp, process, ended }: DrivenBrowser): Promise<void> {
	cdp.send('Browser.close').catch(() => {})
	const killing = setTimeout(() => process.kill('SIGKILL'), 3_000)
	await ended.catch(() => {})
	clearTimeout(killing)
}

/** A second process on the same profile passes its arguments to the browser that runs, and ends. */
function handOver(program: string, args: string[]): Promise<void> {
	return new Promise((resolve, reject) => {
		const messenger = spawn(program, args, { stdio: 'ignore', detached: true })
		// It stays only when there is no browser any more: then it would become one itself, unknown to us.
		const late = setTimeout(() => messenger.kill('SIGKILL'), HAND_OVER_MS)
		messenger.once('error', reject)
		messenger.once('exit', (code, signal) => {
			clearTimeout(late)
			if (code === 0) resolve()
			else reject(new BrowserEnded(code, signal))
		})
	})
}
