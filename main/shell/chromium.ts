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
import { homedir, hostname } from 'node:os'
import { basename, dirname, join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { CdpConnection } from './cdp'
import { findProgram } from './findProgram'

const PROGRAMS: Partial<Record<NodeJS.Platform, string[]>> = {
	linux: ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'],
	// Users without an administrator's rights have their programs in the second folder.
	darwin: ['/Applications', join(homedir(), 'Applications')].flatMap((folder) =>
		['Google Chrome', 'Chromium', 'Microsoft Edge'].map((name) => `${folder}/${name}.app/Contents/MacOS/${name}`),
	),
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

/**
 * Whether the program is a snap, or a script that starts one. A snap can't open hidden folders in the home folder,
 * where the app's data is by default.
 */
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
	/** The desktop finds the app's icon by this name. */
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
	/** Opens one more app window in the running browser. */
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

/**
 * Turns off translation and saved form fields, which a browser offers on web pages but an app shouldn't. Without a
 * dictionary the browser checks no spelling. Otherwise it would download one from its maker.
 */
export const PREFERENCES = {
	translate: { enabled: false },
	credentials_enable_service: false,
	autofill: { profile_enabled: false, credit_card_enabled: false },
	spellcheck: { dictionary: '' },
}

export function prepareProfile(profileDir: string, preferences: object = PREFERENCES): void {
	removeForeignLock(profileDir)
	const file = join(profileDir, 'Default', 'Preferences')
	if (isJson(file)) return
	mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
	writeFileSync(file, JSON.stringify(preferences))
}

/**
 * Whether the file is valid. A full disk or a power cut may leave half a file, for which the browser would show the
 * user an error.
 */
function isJson(file: string): boolean {
	try {
		JSON.parse(readFileSync(file, 'utf8'))
		return true
	} catch {
		return false
	}
}

/**
 * Deletes the lock in a profile's folder if it names another computer, or a process that uses another profile. Such a
 * lock may come with a copied folder, or be left from a crash. Because of it, the browser could refuse the profile, or
 * open the page in a browser with another profile.
 */
function removeForeignLock(profileDir: string): void {
	const lock = join(profileDir, 'SingletonLock')
	try {
		const [, host, pid = ''] = /^(.*)-(\d+)$/.exec(readlinkSync(lock)) ?? []
		if (host !== hostname() || hasOtherProfile(pid, profileDir)) rmSync(lock)
	} catch {
		// There is no lock.
	}
}

function hasOtherProfile(pid: string, profileDir: string): boolean {
	const { status, stdout } = spawnSync('ps', ['-ww', '-o', 'args=', '-p', pid], { encoding: 'utf8' })
	return status === 0 && !isWithProfile(stdout, profileDir)
}

/**
 * Whether a browser was started with this profile. `printed` is what `ps` prints of its arguments. With `LANG=C` that has
 * "?" in place of letters such as "ü", so only the parts of the path that are ASCII are compared.
 */
export const isWithProfile = (printed: string, profileDir: string): boolean =>
	`--user-data-dir=${profileDir}`.split(/[^ -~]+/).every((part) => printed.includes(part))

/** Features that contact the browser's maker or devices in the network, or offer to do so. */
export const CALLING_FEATURES = [
	'Translate',
	'MediaRouter',
	'AutofillServerCommunication',
	'NetworkTimeServiceQuerying',
	'OptimizationHints',
]

const UNWANTED_FEATURES = [
	// With `BackForwardCache`, a page would never report that the user has left it. With `RenderDocument`, a reloaded
	// page would report it only when its connection is already closed.
	'BackForwardCache',
	'RenderDocument',
	// `ScriptStreaming` would compile each module while it loads, instead of taking the compiled one from the cache.
	'ScriptStreaming',
	...CALLING_FEATURES,
]

/** An address where no server answers. */
const NOWHERE = 'http://127.0.0.1:9'

/** Stops requests that a browser sends to its maker at each start. The user hasn't agreed to them. */
export const SILENCE = [
	'--disable-background-networking',
	'--disable-component-update',
	'--disable-sync',
	'--disable-extensions',
	'--simulate-outdated-no-au',
	`--component-updater=url-source=${NOWHERE}`,
	`--gaia-url=${NOWHERE}`,
]

/** The arguments of every browser that the app controls or opens for a sign-in. */
export const profileArgs = (profileDir: string): string[] => [
	`--user-data-dir=${profileDir}`,
	'--no-first-run',
	'--no-default-browser-check',
	// Keeps the browser from using the system's keyring. Otherwise it would show no page until the user has typed the
	// keyring's password, and would delete all cookies if it was started once while the keyring can't be used.
	'--password-store=basic',
	// The browser refuses to run as root with its sandbox. `--test-type` hides the warning about the missing sandbox.
	...(isRoot ? ['--no-sandbox', '--test-type'] : []),
]

export function launchChromium(options: LaunchOptions): Chromium {
	const program = findChromium()
	prepareProfile(options.profileDir)
	// `--test-type` hides the warning about `--host-resolver-rules`.
	const shared = [...profileArgs(options.profileDir), '--test-type']
	const args = [
		...shared,
		`--class=${options.name}`,
		`--host-resolver-rules=${options.hostRules}`,
		...SILENCE,
		'--disable-quic',
		'--hide-crash-restore-bubble',
		`--disable-features=${UNWANTED_FEATURES}`,
		// Makes date and time fields use the language of the page instead of the system's.
		'--enable-blink-features=LangAttributeAwareFormControlUI',
		...(options.gpu ? [] : ['--disable-gpu']),
		...options.extraArgs,
		`--window-size=${options.size.width},${options.size.height}`,
		// `--app` is used without a display too, because a window with tabs and toolbars would make each start a fifth
		// slower.
		`--app=${options.startUrl}`,
		...(options.headless ? ['--headless=new'] : []),
	]
	return {
		...startDriven(program, args),
		openWindow: (startUrl) => handOver(program, [...shared, `--app=${startUrl}`]),
	}
}

/**
 * The environment of a browser. On Linux browsers put a socket into `TMPDIR`, and don't start if that folder is gone or
 * its path is long.
 */
export const browserEnv = (): NodeJS.ProcessEnv =>
	process.platform === 'linux' ? { ...process.env, TMPDIR: '/tmp' } : process.env

export function startDriven(program: string, args: string[]): DrivenBrowser {
	// `detached` gives the browser its own process group. So Ctrl+C in the terminal only reaches the app, which then
	// closes the pages in order.
	const child = spawn(program, ['--remote-debugging-pipe', ...args], {
		stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
		env: browserEnv(),
		detached: true,
	})
	const [, , , toBrowser, fromBrowser] = child.stdio as unknown as [null, null, null, Writable, Readable]
	const ended = new Promise<never>((_, reject) => {
		child.once('error', reject)
		child.once('exit', (code, signal) => reject(new BrowserEnded(code, signal)))
	})
	return { cdp: new CdpConnection(toBrowser, fromBrowser), process: child, ended }
}

/** Asks the browser to close, so that it stores its data. After three seconds it is killed. */
export async function closeBrowser({ cdp, process, ended }: DrivenBrowser): Promise<void> {
	cdp.send('Browser.close').catch(() => {})
	const killing = setTimeout(() => process.kill('SIGKILL'), 3_000)
	await ended.catch(() => {})
	clearTimeout(killing)
}

/** A second process on the same profile passes its arguments to the browser that runs, and ends. */
function handOver(program: string, args: string[]): Promise<void> {
	return new Promise((resolve, reject) => {
		const messenger = spawn(program, args, { stdio: 'ignore', env: browserEnv(), detached: true })
		// If the browser has ended meanwhile, this process is a new browser that the app doesn't control, so it is killed.
		const late = setTimeout(() => messenger.kill('SIGKILL'), HAND_OVER_MS)
		messenger.once('error', reject)
		messenger.once('exit', (code, signal) => {
			clearTimeout(late)
			if (code === 0) resolve()
			else reject(new BrowserEnded(code, signal))
		})
	})
}
