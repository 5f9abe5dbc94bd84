import { Failure, reason, whyOf, withDetail } from '#shared'
import { desktop } from '../../core/desktop'
import type { Profile, WebPage } from '../../shell'

/** Each account has a browser of its own: who is signed in at the platform stays so there. */
export const publishProfile = (accountId: string): Profile => desktop().profiles.of(`persist:pub:${accountId}`)

export const PUBLISH_WINDOW = { width: 1180, height: 860 }
const LOAD_TIMEOUT_MS = 60_000

/** Not every browser knows both. */
const PERMISSIONS = ['loopback-network', 'local-network-access']

const CHROME =
	/^(Mozilla\/5\.0 \([^)]*\) AppleWebKit\/[\d.]+ \(KHTML, like Gecko\) Chrome\/[\d.]+)( Safari\/[\d.]+)?.*$/

/** Some sites turn away browsers that carry a name of their own behind that of Chrome. */
export const plainChromeUserAgent = (userAgent: string): string => userAgent.replace(CHROME, '$1 Safari/537.36')

export interface PublishWindow {
	page: Pick<WebPage, 'url' | 'run'>
	isClosed(): boolean
	close(): Promise<void>
}

/** How many windows of each account may read what the app serves. */
const readers = new Map<string, number>()

/**
 * Shows the account's window at a page of its platform. The page can read what the app serves on this computer, which
 * sites and browsers otherwise forbid.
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
		// Later the site must not look around on this computer by itself. All windows of an account share this right, so
		// it stays while another one needs it.
		if (readers.get(accountId) === 0) await setLocalAccess(page, url, 'prompt')
		await page.close()
	}
	try {
		await dropOwnName(page)
		await page.call('Page.setBypassCSP', { enabled: true })
		// Without it the next one does nothing.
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

/** Only where it differs: even the same name would take away what else the browser tells of itself. */
async function dropOwnName(page: WebPage): Promise<void> {
	const own = await page.run<string>('navigator.userAgent', 10_000)
	const userAgent = plainChromeUserAgent(own)
	if (userAgent !== own) await page.call('Emulation.setUserAgentOverride', { userAgent })
}
