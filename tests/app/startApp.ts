import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, connect, type Page } from 'puppeteer-core'
import { onTestFinished, vi } from 'vitest'
import { OPEN_CANVAS, SETTLED_ENV } from './settledUser'

export interface RunningApp {
	process: ChildProcess
	browser: Browser
	userData: string
	/** Everything that the main process has printed. */
	log(): string
	/** Waits for the page of the main window, or of the window with this role. */
	page(role?: string): Promise<Page>
	/** Ends the app as a user does, and returns its exit code. */
	quit(): Promise<number | null>
	exit: Promise<number | null>
}

export interface StartOptions {
	userData?: string
	env?: Record<string, string>
	args?: string[]
	/** The command that starts an installed app. Without it, the app in `dist/` is started. */
	program?: string[]
}

export const BUILT_APP = [process.execPath, join(import.meta.dirname, '../../dist/main/main.js')]

/** Makes a folder for a user's data. It is deleted after the test. */
export function newUserData(): string {
	const folder = mkdtempSync(join(tmpdir(), 'vellora-app-'))
	onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }))
	return folder
}

/** The command lines of the browser processes for this user's windows. */
export const processesOf = (userData: string): string[] =>
	execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' })
		.split('\n')
		.filter((line) => line.includes(`--user-data-dir=${userData}`))

/** Makes all writes of the app fail, as on a full disk, until the returned function is called. */
export function fillDisk({ process }: Pick<RunningApp, 'process'>): () => void {
	const allow = (bytes: string) => execFileSync('prlimit', ['--pid', `${process.pid}`, `--fsize=${bytes}:`])
	allow('0')
	return () => allow('unlimited')
}

/** Starts the app without waiting for a window. */
export function spawnApp({ userData = newUserData(), env = {}, args = [], program = BUILT_APP }: StartOptions = {}) {
	const [command, ...first] = program
	const child = spawn(command!, [...first, ...args], {
		env: {
			...process.env,
			DISPLAY: '',
			VELLORA_USER_DATA: userData,
			VELLORA_FORCE_UNPROTECTED_SECRETS: '1',
			// The app also writes into the settings of coding agents, which are in the home folder.
			HOME: userData,
			...env,
		},
		stdio: ['ignore', 'pipe', 'pipe'],
	})
	let text = ''
	for (const stream of [child.stdout, child.stderr]) stream.on('data', (chunk) => (text += chunk))
	const exit = new Promise<number | null>((resolve) => child.once('exit', resolve))
	onTestFinished(async () => {
		child.kill('SIGTERM')
		const killing = setTimeout(() => child.kill('SIGKILL'), 10_000)
		await exit
		clearTimeout(killing)
	})
	return { process: child, userData, log: () => text, exit }
}

/** Starts the app without a display and connects a driver to its windows. */
export async function startApp({ args = [], ...options }: StartOptions = {}): Promise<RunningApp> {
	const userData = options.userData ?? newUserData()
	rmSync(portFileOf(userData), { force: true })
	const app = spawnApp({ ...options, userData, args: ['--remote-debugging-port=0', ...args] })
	const quit = async () => {
		app.process.kill('SIGTERM')
		return await app.exit
	}
	return { ...app, ...(await attach(userData)), quit }
}

/** Starts the app for a user from `settleUser`, and waits until the canvas accepts input. */
export async function openCanvas(userData: string, env = {}): Promise<{ app: RunningApp; page: Page }> {
	const app = await startApp({ userData, env: { ...SETTLED_ENV, ...env } })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	return { app, page }
}

const portFileOf = (userData: string) => join(userData, 'browser/DevToolsActivePort')

/** Waits for the browser of an app that is being started, and connects to it. */
export async function attach(userData: string): Promise<Pick<RunningApp, 'browser' | 'page'>> {
	const port = await vi.waitFor(() => readFileSync(portFileOf(userData), 'utf8').match(/^\d+/)![0], {
		timeout: 20_000,
		interval: 20,
	})
	const browser = await connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null })
	const page = async (role?: string) => {
		const isIt = (url: string) =>
			url.includes('/index.html') && new URL(url).searchParams.get('window') === (role ?? null)
		const target = await browser.waitForTarget((candidate) => isIt(candidate.url()), { timeout: 20_000 })
		const found = await target.page()
		if (!found) throw new Error(`The window ${role ?? 'main'} shows no page`)
		await found.waitForFunction(() => document.readyState === 'complete')
		return found
	}
	return { browser, page }
}
