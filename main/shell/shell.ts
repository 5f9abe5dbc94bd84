import { randomBytes } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import { systemIsDark } from './appearance'
import { type AppServer, startAppServer } from './appServer'
import type { ChannelAllowlist } from './bridge/channels'
import type { CdpEvent } from './cdp'
import { BrowserEnded, type Chromium, closeBrowser, hasDisplay, launchChromium } from './chromium'
import { Documents } from './documents'
import { type InstanceLock, takeInstanceLock } from './instanceLock'
import { openInUsersProfile } from './openExternal'
import { preparePage } from './preparePage'
import { Profiles } from './profiles/profiles'
import type { SchemeHandler } from './schemes'
import type { ProxySettings } from './systemProxy'
import { AppWindow, type WindowOptions } from './window'

export interface ShellOptions {
	name: string
	userDataDir: string
	pagesDir: string
	devServer?: string
	/** The built bridge script. */
	bridgeScript: string
	bridgeName: string
	allowlist: ChannelAllowlist
	/** Plain data for every page, in the global object that also holds the channels. Called when a window opens. */
	pageFacts(): Record<string, unknown>
	/**
	 * Custom schemes, each with the handler that answers its addresses. Pages can use such an address directly for
	 * pictures, media, styles and classic scripts. For `fetch`, `import()`, downloads and reading pixels, they need the
	 * address that `fileUtils.readableUrl` returns for it.
	 */
	schemes: Record<string, SchemeHandler>
	/**
	 * The app's keyboard shortcuts and their commands, such as `{ 'Ctrl+Q': 'quit' }`. `menu` events name the command.
	 */
	accelerators: Record<string, string>
	gpu: boolean
	/** The proxy for the browsers of `profiles`. It replaces the one in the system's settings. */
	proxy?: ProxySettings
	/** This process's own arguments, handed over when another instance runs already. */
	args: string[]
}

interface ShellEvents {
	/** The user has opened the app again, on macOS perhaps by a click on the browser's icon. */
	secondStart: [args: string[]]
	/** This instance has no display, but a second start has one. The second instance waits for this one to end. */
	displaced: []
	allClosed: []
	/**
	 * The browser has ended. If no window was open, this is only emitted on macOS, where the browser outlives its last
	 * window. `hasCrashed` is `false` if no window was open, or if the browser exited with code 0.
	 */
	browserEnded: [hasCrashed: boolean]
	darkChanged: [isDark: boolean]
	/** Asks the app to do what `role` names, such as "quit". Keyboard shortcuts emit this, and so does an update. */
	menu: [role: string]
}

const OPENING_TIMEOUT_MS = 60_000

/** Shows the app in the computer's browser: opens its windows, serves its pages, and receives their calls. */
export class Shell extends EventEmitter<ShellEvents> {
	readonly windows: AppWindow[] = []
	readonly documents = new Documents((ticket) => this.tickets.get(ticket))
	readonly isHeadless = !hasDisplay()
	isDark = false
	/** The app is quitting. If it is started again, the new instance waits for this one to end. */
	isEnding = false
	/** Separate browsers for the user's accounts at other web sites. */
	readonly profiles: Profiles
	private readonly tickets = new Map<string, number>()
	private lastWindowId = 0
	private chromium: Promise<Chromium> | undefined
	/** Whether the running browser has shown a window. */
	private hasShownWindow = false
	/** The browser's ids of the pages that `passOn` has dealt with. */
	private readonly passedOn = new Set<string>()
	/** The start pages of windows that are opening, each with a function that takes the browser's id of the window. */
	private readonly expected = new Map<string, (targetId: string) => void>()

	private constructor(
		private readonly options: ShellOptions,
		private readonly lock: InstanceLock,
		private readonly server: AppServer,
	) {
		super()
		this.profiles = new Profiles(join(options.userDataDir, 'profiles'), {
			isHeadless: this.isHeadless,
			proxy: options.proxy,
			args: this.debuggingArgs().map(() => '--remote-debugging-port=0'),
		})
	}

	/** Undefined: another instance runs on this data folder and has taken the command line. */
	static async start(options: ShellOptions): Promise<Shell | undefined> {
		let shell: Shell | undefined
		const early: string[][] = []
		const lock = await takeInstanceLock(
			options.userDataDir,
			{ args: options.args, hasDisplay: hasDisplay() },
			(start) => {
				if (shell?.isEnding) return false
				if (start.hasDisplay && !hasDisplay()) {
					shell?.emit('displaced')
					return false
				}
				const { args } = start
				if (shell) shell.emit('secondStart', args)
				else early.push(args)
				return true
			},
		)
		if (!lock) return undefined
		const [server, isDark] = await Promise.all([
			startAppServer({
				host: options.name.toLowerCase(),
				schemes: options.schemes,
				pagesDir: options.pagesDir,
				devServer: options.devServer,
				onSocket: (request, socket, head) => shell?.documents.accept(request, socket, head),
			}),
			systemIsDark(),
		])
		const started = new Shell(options, lock, server)
		started.isDark = isDark
		started.answerBridge()
		shell = started
		setImmediate(() => {
			for (const args of early) started.emit('secondStart', args)
		})
		return started
	}

	get origin(): string {
		return this.server.origin
	}

	windowOf(pageId: number): AppWindow | undefined {
		return this.windows.find((window) => window.id === pageId)
	}

	/** Opens a window that shows its background until `load` brings the first page. */
	async openWindow(options: WindowOptions): Promise<AppWindow> {
		const id = ++this.lastWindowId
		const startUrl = `data:text/html,${encodeURIComponent(`<meta charset="utf-8"><title>${options.title}</title><body style="background:${options.background}"><!--${id}-->`)}`
		const opened = new Promise<string>((resolve, reject) => {
			this.expected.set(startUrl, resolve)
			setTimeout(() => reject(new Error('The browser opened no window')), OPENING_TIMEOUT_MS).unref()
		})
		// If `browserShowing` throws, `opened` isn't awaited. Its timeout would then be an unhandled rejection.
		opened.catch(() => {})
		const chromium = await this.browserShowing(startUrl, options)
		const { cdp, ended } = chromium
		const targetId = await Promise.race([opened, ended])
		const attached = cdp.send<{ sessionId: string }>('Target.attachToTarget', { targetId, flatten: true })
		const window = new AppWindow(id, options, cdp, targetId, (await attached).sessionId)
		this.windows.push(window)
		this.hasShownWindow = true
		// The browser deletes the cookie when its last page closes, so it is only set now that this window is open.
		await window.unlessClosed(Promise.all([this.admit(chromium), this.prepare(window)]))
		return window
	}

	/** Closes every window without asking the user, and waits for that up to `timeoutMs`. The pages can still save. */
	async closeWindows(timeoutMs: number): Promise<void> {
		const closed = Promise.all(this.windows.map((window) => window.close()))
		await Promise.race([closed, new Promise((resolve) => setTimeout(resolve, timeoutMs).unref())])
	}

	/** Ends the app's browser and those of `profiles`, and releases the lock. */
	async end(): Promise<void> {
		const chromium = await this.chromium?.catch(() => undefined)
		await Promise.all([chromium && closeBrowser(chromium), this.profiles.end()])
		this.server.close()
		this.lock.release()
	}

	private async browserShowing(startUrl: string, options: WindowOptions): Promise<Chromium> {
		if (!this.chromium) {
			this.chromium = this.launch(startUrl, options)
			this.chromium.catch(() => {
				this.chromium = undefined
			})
			return await this.chromium
		}
		const running = await this.chromium
		const { width, height } = options
		await (this.isHeadless
			? running.cdp.send('Target.createTarget', { url: startUrl, newWindow: true, width, height })
			: running.openWindow(startUrl))
		return running
	}

	private async launch(startUrl: string, size: WindowOptions): Promise<Chromium> {
		const chromium = launchChromium({
			name: this.options.name,
			profileDir: join(this.options.userDataDir, 'browser'),
			headless: this.isHeadless,
			startUrl,
			size,
			gpu: this.options.gpu,
			hostRules: this.server.hostRules,
			extraArgs: this.debuggingArgs(),
		})
		chromium.ended.catch((error) => this.browserHasEnded(error))
		chromium.cdp.listen(undefined, (event) => this.hearBrowser(chromium, event))
		const prepared = chromium.cdp.send('Target.setDiscoverTargets', { discover: true })
		await Promise.race([chromium.ended, prepared])
		return chromium
	}

	/** Sets the cookie without which the server refuses the app's pages. */
	private async admit({ cdp }: Chromium): Promise<void> {
		const cookies = [{ ...this.server.cookie, httpOnly: true, sameSite: 'Strict' }]
		await cdp.send('Storage.setCookies', { cookies })
	}

	private debuggingArgs(): string[] {
		return this.options.args.filter((arg) => arg.startsWith('--remote-debugging-port='))
	}

	private browserHasEnded(how: unknown): void {
		this.chromium = undefined
		const open = this.windows.splice(0)
		for (const window of open) window.markClosed()
		// On macOS, the browser stays when its last window is closed, until the user quits it.
		const wasLeftOpen = process.platform === 'darwin' && this.hasShownWindow
		this.hasShownWindow = false
		if (open.length > 0) this.emit('browserEnded', !(how instanceof BrowserEnded && how.code === 0))
		else if (wasLeftOpen) this.emit('browserEnded', false)
	}

	private hearBrowser(chromium: Chromium, { method, params }: CdpEvent): void {
		const window = this.windows.find(({ targetId }) => targetId === params.targetId)
		if (method === 'Target.targetDestroyed' && window) this.forget(window)
		if (method === 'Target.targetCrashed') window?.markGone(params.status)
		if (method !== 'Target.targetCreated' && method !== 'Target.targetInfoChanged') return
		const { targetId, type, url, openerId } = params.targetInfo
		if (type !== 'page') return
		this.expected.get(url)?.(targetId)
		this.expected.delete(url)
		// Closes a window that a page has opened. Usually the bridge prevents that and asks the app instead.
		if (openerId && method === 'Target.targetCreated') closePage(chromium, targetId)
		const isForeign = !openerId && !this.windows.some((window) => window.targetId === targetId)
		if (isForeign && process.platform === 'darwin') {
			this.passOn(chromium, targetId, url).catch((error) => console.error('[shell]', error))
		}
	}

	/**
	 * Moves a page that another program has opened to the user's own profile. macOS opens such pages in the app's
	 * browser, because it can't tell that from the user's own. An empty tab may come from a click on the browser's icon.
	 * If no window is open, such a click reopens the app.
	 */
	private async passOn(chromium: Chromium, targetId: string, url: string): Promise<void> {
		const isEmpty = /^\w+:\/\/(newtab|new-tab-page[\w-]*)\/$/.test(url)
		if (this.passedOn.has(targetId) || !(isEmpty || /^(https?|file):/.test(url))) return
		this.passedOn.add(targetId)
		if (isEmpty && this.windows.length === 0) this.emit('secondStart', [])
		else await openInUsersProfile(isEmpty ? undefined : url)
		closePage(chromium, targetId)
	}

	private async prepare(window: AppWindow): Promise<void> {
		const { bridgeScript, bridgeName, allowlist, accelerators, pageFacts } = this.options
		const ticket = randomBytes(24).toString('hex')
		this.tickets.set(ticket, window.id)
		window.once('closed', () => setTimeout(() => this.tickets.delete(ticket), 10_000).unref())
		const { origin, schemeServer } = this.server
		await preparePage(window, {
			bridgeScript,
			bridge: { globalName: bridgeName, origin, ticket, schemeServer, allowlist, accelerators, facts: pageFacts() },
			hearFarewell: (text) => this.documents.hearFarewell(text),
		})
		// The browser gives later windows the size of the first.
		if (this.windows.length > 1 && !this.isHeadless) await window.setSize(window.options.width, window.options.height)
	}

	/** Handles the calls of the bridge script itself, for example after the user has resized a window. */
	private answerBridge(): void {
		const answer = (channel: string, handler: (window: AppWindow, value: unknown) => unknown) => {
			this.documents.invokeHandlers.set(channel, (sender, value) => {
				const window = this.windowOf(sender.pageId)
				return window ? handler(window, value) : undefined
			})
		}
		answer('shell:resized', (window) => window.resized())
		answer('shell:new-window', (window, url) => window.options.onNewWindow?.(String(url)))
		answer('shell:menu', (_window, role) => void this.emit('menu', String(role)))
		answer('shell:dark', (_window, isDark) => {
			if (isDark === this.isDark) return
			this.isDark = isDark === true
			this.emit('darkChanged', this.isDark)
		})
		answer('shell:file-path', async (window, name) => {
			const expression = `globalThis[${JSON.stringify(name)}]`
			const { result } = await window.call<{ result: { objectId?: string } }>('Runtime.evaluate', { expression })
			if (!result.objectId) return ''
			const { path } = await window.call<{ path: string }>('DOM.getFileInfo', { objectId: result.objectId })
			return path
		})
	}

	private forget(window: AppWindow): void {
		this.windows.splice(this.windows.indexOf(window), 1)
		window.markClosed()
		if (this.windows.length === 0) this.emit('allClosed')
	}
}

const closePage = ({ cdp }: Chromium, targetId: string): void =>
	void cdp.send('Target.closeTarget', { targetId }).catch(() => {})
