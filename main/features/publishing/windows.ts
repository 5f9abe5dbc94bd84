import { Failure, reason, whyOf, withDetail } from '#shared'
import { desktop } from '../../core/desktop'
import type { Profile, WebPage } from '../../shell'

/** The browser profile of an account. Each account has its own, and stays signed in at the platform there. */
export const publishProfile = (accountId: string): Profile => desktop().profiles.of(`persist:pub:${accountId}`)

export const PUBLISH_WINDOW = { width: 1180, height: 860 }
const LOAD_TIMEOUT_MS = 60_000

/** The permissions for pages to read from this computer. Not every browser knows both. */
const PERMISSIONS = ['loopback-network', 'local-network-access']

const CHROME =
	/^(Mozilla\/5\.0 \([^)]*\) AppleWebKit\/[\d.]+ \(KHTML, like Gecko\) Chrome\/[\d.]+)( Safari\/[\d.]+)?.*$/

/** The user agent without names after that of Chrome, because some sites refuse browsers with such a name. */
export const plainChromeUserAgent = (userAgent: string): string => userAgent.replace(CHROME, '$1 Safari/537.36')

export interface PublishWindow {
	page: Pick<WebPage, 'url' | 'run'>
	isClosed(): boolean
	close(): Promise<void>
}

/** How many windows of each account have the permission to read from this computer. */
const readers = new Map<string, number>()

/**
 * Opens a page of the platform in the account's browser. The page can read the media that the app serves on this
 * computer, which sites and browsers usually forbid.
 */
export async function openPublishWindow(accountId: string, url: string, size = PUBLISH_WINDOW): Promise<PublishWindow> {
	const page = await publishProfile(accountId).open(size)
	readers.set(accountId, (readers.get(accountId) ?? 0) + 1)
	let isReader = true
	const countOut = () => {
		if (isReader) readers.set(accountId, readers.get(accountId)! - 1)
		isReader = false
	}
	let isClosed = false
	void page.closed.then(() => {
		isClosed = true
		countOut()
	})
	const close = async () => {
		if (isClosed) return
		countOut()
		// The permission is taken back, so that the site can't read from this computer later. All windows of an account
		// share it, so it stays while another one needs it.
		if (readers.get(accountId) === 0) await setLocalAccess(page, url, 'prompt')
		await page.close()
	}
	try {
		await dropOwnName(page)
		await page.call('Page.setBypassCSP', { enabled: true })
		// `Network.setBypassServiceWorker` only works after this call.
		await page.call('Network.enable')
		await page.call('Network.setBypassServiceWorker', { bypass: true })
		await setLocalAccess(page, url, 'granted')
		await page.load(url, LOAD_TIMEOUT_MS).catch((error) => {
			if (isClosed) throw new Failure(reason('publishWindowClosed'))
			throw new Failure(withDetail(reason('siteUnreachable', { host: new URL(url).host }), whyOf(error)))
		})
		return { page, isClosed: () => isClosed, close }
	} catch (error) {
		const wasClosed = isClosed
		await close()
		throw wasClosed ? new Failure(reason('publishWindowClosed')) : error
	}
}

async function setLocalAccess(page: WebPage, url: string, setting: 'granted' | 'prompt'): Promise<void> {
	const { origin } = new URL(url)
	const set = (name: string) => page.call('Browser.setPermission', { permission: { name }, setting, origin })
	await Promise.allSettled(PERMISSIONS.map(set))
}

/** Sets the plain user agent only if it differs. Setting it also removes other details that the browser sends. */
async function dropOwnName(page: WebPage): Promise<void> {
	const own = await page.run<string>('navigator.userAgent', 10_000)
	const userAgent = plainChromeUserAgent(own)
	if (userAgent !== own) await page.call('Emulation.setUserAgentOverride', { userAgent })
}
