import { rm } from 'node:fs/promises'
import type { ProxySettings } from '../systemProxy'
import { endLeftover } from './processes'
import { ProfileBrowser } from './profileBrowser'
import { fetchWithCookies } from './profileFetch'
import { openSignInWindow, type SignInWindow } from './signInWindow'
import { type Purpose, type Sight, Turns } from './turns'
import type { DrivenPage, PageSize, WebPage } from './webPage'

/** A browser of its own for one account: its cookies and whatever sites store are kept apart from all others. */
export interface Profile {
	/** Shows an ordinary browser window. Resolves when that is closed. */
	signIn(url: string, size: PageSize): Promise<void>
	/** Opens an empty window that the user sees and the app works in. There can be several. */
	open(size: PageSize): Promise<WebPage>
	/** The hidden page of this profile, which has only one. After `close`, the next caller may get it as it was left. */
	hidden(): Promise<WebPage>
	/** `fetch` with the cookies and the user agent of this profile's browser. */
	fetch(url: string, init?: RequestInit): Promise<Response>
	/** Ends the profile's browser, and deletes all that sites have stored in it. */
	clear(): Promise<void>
}

export interface ProfileOptions {
	profileDir: string
	/** There is no display, so windows can only be seen through the debugging port. */
	isHeadless: boolean
	args: string[]
	/** Replaces the proxy in the system's settings, which browsers use by themselves. */
	proxy?: ProxySettings
}

/** How long an unused browser keeps running. A hidden one takes 400 MB, but is often needed again soon. */
const IDLE_MS = { hidden: 120_000, visible: 3_000 }

/** Whether the browser takes `restore_on_startup` from its preferences file. If not, `keepSessions` sets it. */
const READS_PREFERENCES = process.platform === 'linux'

export class BrowserProfile implements Profile {
	private readonly turns = new Turns()
	private browser: Promise<ProfileBrowser> | undefined
	private page: DrivenPage | undefined
	private signInWindow: SignInWindow | undefined
	private idle: NodeJS.Timeout | undefined
	private hasEnded = false

	constructor(private readonly options: ProfileOptions) {}

	signIn(url: string, size: PageSize): Promise<void> {
		return this.inTurn('alone', async () => {
			if (!READS_PREFERENCES) await (await this.browserIn('hidden')).keepSessions()
			await this.closeBrowser()
			await endLeftover(this.options.profileDir)
			this.signInWindow = openSignInWindow({ ...this.options, url, size })
			await this.signInWindow.closed
			this.signInWindow = undefined
		})
	}

	async open(size: PageSize): Promise<WebPage> {
		const { page, end } = await this.takePage('window', (browser) => browser.newPage(size))
		void page.closed.then(end)
		return page
	}

	async hidden(): Promise<WebPage> {
		const { page, end } = await this.takePage('page', async (browser) => {
			if (this.page && !this.page.isClosed && !this.page.hasFailed) return this.page
			void this.page?.end()
			this.page = await browser.newPage()
			return this.page
		})
		page.close = async () => end()
		return page
	}

	fetch(url: string, init?: RequestInit): Promise<Response> {
		return fetchWithCookies(
			(work) => this.inTurn('cookies', async (sight) => work(await this.browserIn(sight!))),
			url,
			init,
		)
	}

	async clear(): Promise<void> {
		this.closeSignInWindow()
		// All work in the browser fails now, and so ends its turn.
		await this.closeBrowser()
		await this.inTurn('alone', async () => {
			await this.closeBrowser()
			await endLeftover(this.options.profileDir)
			await rm(this.options.profileDir, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 })
		})
	}

	closeSignInWindow(): void {
		this.signInWindow?.close()
	}

	/** Called when the app ends. Asks the browsers to close, so that they can store their data. */
	async end(): Promise<void> {
		this.hasEnded = true
		this.closeSignInWindow()
		await Promise.allSettled([this.signInWindow?.closed, this.closeBrowser()])
	}

	private async takePage(
		purpose: Purpose,
		find: (browser: ProfileBrowser) => Promise<DrivenPage>,
	): Promise<{ page: DrivenPage; end(): void }> {
		const turn = await this.turns.take(purpose)
		const end = () => this.leave(turn)
		try {
			return { page: await find(await this.browserIn(turn.sight!)), end }
		} catch (error) {
			end()
			throw error
		}
	}

	private async inTurn<Result>(purpose: Purpose, work: (sight?: Sight) => Promise<Result>): Promise<Result> {
		const turn = await this.turns.take(purpose)
		try {
			return await work(turn.sight)
		} finally {
			this.leave(turn)
		}
	}

	private leave(turn: { sight?: Sight; end(): void }): void {
		turn.end()
		clearTimeout(this.idle)
		const close = () => this.turns.isFree && void this.closeBrowser()
		this.idle = setTimeout(close, IDLE_MS[turn.sight ?? 'hidden'])
		this.idle.unref()
	}

	/**
	 * Returns the running browser if it is as visible as needed. Otherwise that one is closed and another started,
	 * because only one browser can open the profile.
	 */
	private browserIn(sight: Sight): Promise<ProfileBrowser> {
		const before = this.browser
		this.browser = (async () => {
			const running = await before?.catch(() => undefined)
			if (this.hasEnded) throw new Error('The app is closing')
			if (running?.sight === sight && !running.hasEnded) return running
			await running?.close()
			await endLeftover(this.options.profileDir)
			return await ProfileBrowser.start({ ...this.options, sight })
		})()
		return this.browser
	}

	private async closeBrowser(): Promise<void> {
		const running = await this.browser?.catch(() => undefined)
		await running?.close()
	}
}
