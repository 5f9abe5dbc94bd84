import { EventEmitter } from 'node:events'
import type { CdpConnection, CdpEvent } from './cdp'

export interface Bounds {
	x: number
	y: number
	width: number
	height: number
}

export interface WindowOptions<Role extends string = string> {
	/** What the window is for, such as "settings". The role stays when the window loads another page. */
	role: Role
	title: string
	width: number
	height: number
	minWidth: number
	minHeight: number
	/** Any CSS colour. */
	background: string
	/** Whether the window may show this address. Called for redirects too. */
	mayNavigate(url: string): boolean
	/** Called in place of opening a new window for a link or `window.open`. The app may open the address elsewhere. */
	onNewWindow?(url: string): void
	/** Whether the page may ask first when the user closes or reloads it. Without this function it may not. */
	mayStay?(): boolean
}

interface WindowEvents {
	closed: []
	/** The page's renderer has ended; `reload` starts a new one. */
	gone: [reason: string]
	unresponsive: []
}

const CLOSE_AGAIN_MS = 300
/** Room for the system's title bar, which the browser doesn't count as part of the window. */
const TITLE_BAR_PX = 40
const PROBE_EVERY_MS = 5_000
/**
 * A page counts as unresponsive if it leaves a probe unanswered for this many times `PROBE_EVERY_MS`. The ticks of a
 * timer are counted, because a clock may run on while the computer sleeps.
 */
const MISSED_PROBES = 3

/** One window of the app and the page it shows. */
export class AppWindow extends EventEmitter<WindowEvents> {
	isClosed = false
	url = ''
	private isResponsive = true
	/** The app itself closes the window or loads another page, so the current page can't refuse. */
	private mustLeave = false
	private probe: NodeJS.Timeout | undefined
	private settleResize: NodeJS.Timeout | undefined

	constructor(
		/** Never given to a second window. */
		readonly id: number,
		readonly options: WindowOptions,
		private readonly cdp: CdpConnection,
		readonly targetId: string,
		private readonly sessionId: string,
	) {
		super()
		this.listen((event) => this.hear(event))
	}

	/** Hears what the browser tells of this window's page, until it is closed. */
	listen(listener: (event: CdpEvent) => void): void {
		this.once('closed', this.cdp.listen(this.sessionId, listener))
	}

	call<Result = unknown>(method: string, params: object = {}): Promise<Result> {
		return this.cdp.send<Result>(method, params, this.sessionId)
	}

	async load(url: string): Promise<void> {
		this.url = url
		this.mustLeave = true
		const loaded = await this.unlessClosed(this.call<{ errorText?: string }>('Page.navigate', { url }))
		if (!loaded) return
		this.mustLeave = false
		if (loaded.errorText) throw new Error(`${url} could not be loaded: ${loaded.errorText}`)
		this.watch()
	}

	/** Loads the page again. If it no longer answers, its renderer is ended instead, and `gone` is emitted. */
	async reload(): Promise<void> {
		if (this.isResponsive) await this.load(this.url)
		else this.call('Page.crash').catch(() => {})
	}

	/** Resolves to `undefined` if the window closes first, because the browser then never answers. */
	async unlessClosed<Result>(answer: Promise<Result>): Promise<Result | undefined> {
		let stop = () => {}
		const closed = new Promise<undefined>((resolve) => {
			stop = () => resolve(undefined)
			this.once('closed', stop)
		})
		try {
			return await Promise.race([answer, closed])
		} finally {
			this.off('closed', stop)
		}
	}

	async setBackground(color: string): Promise<void> {
		const [r, g, b, a = 255] = hexChannels(color) ?? (await this.channelsOf(color))
		await this.call('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b, a: a / 255 } })
	}

	/** Lets the page convert the colour, because it understands every CSS notation. */
	private async channelsOf(color: string): Promise<number[]> {
		const expression = `(() => {
			const surface = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })
			surface.fillStyle = ${JSON.stringify(color)}
			surface.fillRect(0, 0, 1, 1)
			return [...surface.getImageData(0, 0, 1, 1).data]
		})()`
		const { result } = await this.call<{ result: { value: number[] } }>('Runtime.evaluate', {
			expression,
			returnByValue: true,
		})
		return result.value
	}

	async bounds(): Promise<{ bounds: Bounds; isMaximized: boolean; isMinimized: boolean }> {
		const { bounds } = await this.browserWindow()
		const { left = 0, top = 0, width = 0, height = 0, windowState } = bounds
		return {
			bounds: { x: left, y: top, width, height },
			isMaximized: windowState === 'maximized',
			isMinimized: windowState === 'minimized',
		}
	}

	maximize = () => this.setState('maximized')
	minimize = () => this.setState('minimized')

	async restore(): Promise<void> {
		const { bounds } = await this.browserWindow()
		if (bounds.windowState === 'minimized') await this.setState('normal')
	}

	async focus(): Promise<void> {
		await this.cdp.send('Target.activateTarget', { targetId: this.targetId })
		await this.call('Page.bringToFront')
	}

	/** Closes the window without asking the user. The page can still save before. Resolves when the window is closed. */
	async close(): Promise<void> {
		if (this.isClosed) return
		this.mustLeave = true
		const closed = new Promise<void>((resolve) => this.once('closed', resolve))
		const ask = () => void this.call('Page.close').catch(() => {})
		ask()
		// Asks again and again, because the browser may lose the request while the first page is loading.
		const asking = setInterval(ask, CLOSE_AGAIN_MS)
		await closed
		clearInterval(asking)
	}

	/** Closes the window as the user would, so the page may ask the user first. */
	async askToClose(): Promise<void> {
		await this.call('Page.close')
	}

	/** The page was resized. Chromium's app windows know no smallest size, so a window that got too small grows back. */
	resized(): void {
		clearTimeout(this.settleResize)
		this.settleResize = setTimeout(() => this.keepMinimumSize().catch(() => {}), 200)
	}

	/** The browser says that the window is no more. */
	markClosed(): void {
		if (this.isClosed) return
		this.isClosed = true
		clearInterval(this.probe)
		clearTimeout(this.settleResize)
		this.emit('closed')
	}

	markGone(reason: string): void {
		clearInterval(this.probe)
		this.isResponsive = true
		this.emit('gone', reason)
	}

	private hear({ method, params }: CdpEvent): void {
		if (method === 'Page.frameNavigated' && !params.frame.parentId) this.hasNavigated(params.frame.url)
		if (method === 'Page.navigatedWithinDocument' && params.url) this.url = params.url
		// Clears the history, because a mouse's "back" button would lead to the empty start page of the window. Before the
		// page has loaded, the browser refuses to clear it.
		if (method === 'Page.loadEventFired') this.call('Page.resetNavigationHistory').catch(() => {})
		if (method === 'Page.javascriptDialogOpening' && params.type === 'beforeunload') {
			const accept = this.mustLeave || !this.options.mayStay?.()
			this.call('Page.handleJavaScriptDialog', { accept }).catch(() => {})
		}
	}

	/**
	 * Goes back if the page may not show this address. `about:` and `blob:` need no request, so they can't be refused
	 * earlier.
	 */
	private hasNavigated(url: string): void {
		// Ignores error pages, and the `data:` page of a new window. The browser lets no page navigate to another `data:`
		// address.
		if (url.startsWith('chrome-error:') || url.startsWith('data:text/html,')) return
		if (this.options.mayNavigate(url)) this.url = url
		else this.reload().catch(() => {})
	}

	private async browserWindow() {
		return await this.cdp.send<{
			windowId: number
			bounds: { left?: number; top?: number; width?: number; height?: number; windowState?: string }
		}>('Browser.getWindowForTarget', { targetId: this.targetId })
	}

	private async setState(windowState: 'normal' | 'maximized' | 'minimized'): Promise<void> {
		const { windowId, bounds } = await this.browserWindow()
		const set = (state: string) =>
			this.cdp.send('Browser.setWindowBounds', { windowId, bounds: { windowState: state } })
		// The browser refuses these changes in one step.
		const isDetour =
			bounds.windowState === 'minimized' ? windowState === 'maximized' : bounds.windowState === 'fullscreen'
		if (isDetour) await set('normal')
		await set(windowState)
	}

	/** Sets the size, at most that of the screen. Otherwise the lower part of the window would be out of reach. */
	async setSize(width: number, height: number): Promise<void> {
		const { windowId } = await this.browserWindow()
		const bounds = await this.fitting({ width, height })
		await this.cdp.send('Browser.setWindowBounds', { windowId, bounds })
	}

	private async fitting({ width, height }: Pick<Bounds, 'width' | 'height'>) {
		const expression = '[screen.availWidth, screen.availHeight]'
		const { result } = await this.call<{ result: { value: [number, number] } }>('Runtime.evaluate', {
			expression,
			returnByValue: true,
		})
		const [availWidth, availHeight] = result.value
		return { width: Math.min(width, availWidth), height: Math.min(height, availHeight - TITLE_BAR_PX) }
	}

	private async keepMinimumSize(): Promise<void> {
		const { bounds } = await this.browserWindow()
		if (bounds.windowState !== 'normal') return
		const { width = 0, height = 0 } = bounds
		const { minWidth, minHeight } = this.options
		const least = await this.fitting({ width: minWidth, height: minHeight })
		if (width < least.width || height < least.height) {
			await this.setSize(Math.max(width, least.width), Math.max(height, least.height))
		}
	}

	/** Checks regularly whether the page still answers, and emits `unresponsive` once if it doesn't. */
	private watch(): void {
		clearInterval(this.probe)
		this.isResponsive = true
		let missed = 0
		const ask = () => {
			const answered = () => {
				missed = 0
				this.isResponsive = true
			}
			this.call('Runtime.evaluate', { expression: '1' }).then(answered, answered)
		}
		this.probe = setInterval(() => {
			if (missed === 0) ask()
			if (missed === MISSED_PROBES) {
				this.isResponsive = false
				this.emit('unresponsive')
			}
			missed++
		}, PROBE_EVERY_MS)
		this.probe.unref()
	}
}

function hexChannels(color: string): number[] | undefined {
	if (!/^#(?:[\da-f]{2}){3,4}$/i.test(color)) return undefined
	return color.match(/[\da-f]{2}/gi)?.map((pair) => Number.parseInt(pair, 16))
}
