import { rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { CdpEvent } from '../cdp'
import {
	CALLING_FEATURES,
	closeBrowser,
	type DrivenBrowser,
	findChromium,
	PREFERENCES,
	prepareProfile,
	profileArgs,
	SILENCE,
	startDriven,
} from '../chromium'
import type { ProxySettings } from '../systemProxy'
import type { ProfileOptions } from './profile'
import { logInAtProxy, proxyArgs } from './proxy'
import type { Sight } from './turns'
import { DrivenPage, type PageSize } from './webPage'

/** Makes the browser start with the pages of its last run. This also keeps cookies without an end date. */
const RESTORE_ALL = 1

const PROFILE_PREFERENCES = {
	...PREFERENCES,
	// Makes the sites use Chinese, because the app finds their buttons by the Chinese labels.
	intl: { accept_languages: 'zh-CN,zh,en-US,en' },
	// Keeps cookies without an end date. Otherwise many accounts would be signed out when the last window closes.
	session: { restore_on_startup: RESTORE_ALL },
}

export const PROFILE_ARGS = ['--hide-crash-restore-bubble', `--disable-features=${CALLING_FEATURES}`]

/** Prepares a profile for the next start. The pages of the last run are removed, so only their cookies are restored. */
export function prepareOwnProfile(profileDir: string): void {
	prepareProfile(profileDir, PROFILE_PREFERENCES)
	rmSync(join(profileDir, 'Default', 'Sessions'), { recursive: true, force: true })
}

const HIDDEN_SIZE = { width: 1280, height: 900 }

interface BrowserOptions extends ProfileOptions {
	sight: Sight
}

const HINTS = ['fullVersionList', 'platformVersion', 'architecture', 'model', 'bitness', 'wow64', 'formFactors']

/** What the browser tells sites besides its user agent. Overriding only the user agent would empty this. */
async function readHints(page: DrivenPage): Promise<unknown> {
	await page.load('chrome://version', 10_000)
	return await page.run(`navigator.userAgentData.getHighEntropyValues(${JSON.stringify(HINTS)})`, 10_000)
}

interface TargetInfo {
	targetId: string
	type: string
	openerId?: string
}

/** The browser of a profile while the app works in it. */
export class ProfileBrowser {
	hasEnded = false
	private readonly pages = new Map<string, DrivenPage>()

	private constructor(
		readonly sight: Sight,
		private readonly browser: DrivenBrowser,
		private readonly proxy: ProxySettings,
		private readonly profileDir: string,
	) {
		browser.ended.catch(() => {
			this.hasEnded = true
			for (const page of this.pages.values()) page.onClosed()
			this.pages.clear()
		})
		browser.cdp.listen(undefined, (event) => this.hear(event))
	}

	static async start({ profileDir, sight, isHeadless, args, proxy = {} }: BrowserOptions): Promise<ProfileBrowser> {
		prepareOwnProfile(profileDir)
		const isHidden = sight === 'hidden'
		const driven = startDriven(findChromium(), [
			...profileArgs(profileDir),
			...SILENCE,
			...PROFILE_ARGS,
			...args,
			...proxyArgs(proxy),
			'--no-startup-window',
			...(isHidden ? ['--mute-audio'] : []),
			...(isHidden || isHeadless ? ['--headless=new', `--window-size=${HIDDEN_SIZE.width},${HIDDEN_SIZE.height}`] : []),
		])
		const browser = new ProfileBrowser(sight, driven, proxy, profileDir)
		await Promise.race([driven.ended, driven.cdp.send('Target.setDiscoverTargets', { discover: true })])
		return browser
	}

	/** An empty page; a visible one has a window of its own. */
	async newPage({ width, height }: PageSize = HIDDEN_SIZE): Promise<DrivenPage> {
		const { cdp } = this.browser
		// Visible windows open in the background, so that they don't take the keyboard focus while the user is typing.
		const background = this.sight === 'visible'
		const target = { url: 'about:blank', newWindow: true, background, width, height }
		const { targetId } = await cdp.send<{ targetId: string }>('Target.createTarget', target)
		const { sessionId } = await cdp.send<{ sessionId: string }>('Target.attachToTarget', { targetId, flatten: true })
		const page = new DrivenPage(cdp, targetId, sessionId)
		this.pages.set(targetId, page)
		await page.prepare()
		const { userAgent, isHeadless } = await this.identity()
		if (isHeadless)
			await page.call('Emulation.setUserAgentOverride', { userAgent, userAgentMetadata: await readHints(page) })
		await logInAtProxy(page, this.proxy)
		return page
	}

	/** The user agent that sites get. A hidden browser has the same one as a visible window. */
	async identity(): Promise<{ userAgent: string; isHeadless: boolean }> {
		const { userAgent } = await this.call<{ userAgent: string }>('Browser.getVersion')
		return {
			userAgent: userAgent.replace('HeadlessChrome', 'Chrome'),
			isHeadless: userAgent.includes('HeadlessChrome'),
		}
	}

	/** Makes the browser keep cookies without an end date, so accounts stay signed in when the last window closes. */
	async keepSessions(): Promise<void> {
		const page = await this.newPage()
		await page.load('chrome://settings', 10_000)
		await page.run(`chrome.settingsPrivate.setPref('session.restore_on_startup', ${RESTORE_ALL})`, 10_000)
		await page.end()
	}

	call<Result = unknown>(method: string, params?: object): Promise<Result> {
		return this.browser.cdp.send<Result>(method, params)
	}

	async close(): Promise<void> {
		if (!this.hasEnded) await closeBrowser(this.browser)
		// A browser that was killed leaves temporary files there, even whole films, which can't be used any more.
		const files = join(this.profileDir, 'Default', 'blob_storage')
		await rm(files, { recursive: true, force: true, maxRetries: 3 }).catch(() => {})
	}

	private hear({ method, params }: CdpEvent): void {
		const { cdp } = this.browser
		if (method === 'Target.targetCrashed') this.pages.get(params.targetId)?.onCrashed()
		if (method === 'Target.targetDestroyed') {
			this.pages.get(params.targetId)?.onClosed()
			this.pages.delete(params.targetId)
		}
		if (method !== 'Target.targetCreated' || this.sight !== 'hidden') return
		const { targetId, type, openerId } = params.targetInfo as TargetInfo
		// Closes windows that a hidden page opens, because the user could neither see nor close them.
		if (type === 'page' && openerId) cdp.send('Target.closeTarget', { targetId }).catch(() => {})
	}
}
