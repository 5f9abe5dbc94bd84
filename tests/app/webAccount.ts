import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { connect, type Page } from 'puppeteer-core'
import { expect, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { startWebSite } from './vendors/webSite'

/** Waits until a window of one of the accounts shows this element, and returns its page. */
export const accountPage = (userData: string, selector: string): Promise<Page> =>
	vi.waitFor(async () => {
		for (const folder of readdirSync(join(userData, 'profiles'))) {
			const file = join(userData, 'profiles', folder, 'DevToolsActivePort')
			const port = readFileSync(file, 'utf8').match(/^\d+/)![0]
			const browserURL = `http://127.0.0.1:${port}`
			const browser = await connect({ browserURL, defaultViewport: null }).catch(() => undefined)
			const pages = (await browser?.pages()) ?? []
			for (const page of pages) if (await page.$(selector)) return page
		}
		throw new Error(`No window shows ${selector}`)
	}, 60_000)

/** Signs in to a stand-in site in the window that the app has opened. Then closes the window, unless `stays` is set. */
export async function signInAs(name: string, userData: string, { stays = false } = {}): Promise<void> {
	const page = await accountPage(userData, '#entrance:not([hidden])')
	await page.locator('#name').fill(name)
	await page.locator('#login').click()
	await page.waitForSelector('#chat:not([hidden])')
	await (stays ? page.browser().disconnect() : page.browser().close())
}

export async function openApp(userData: string) {
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	return { ...app, page }
}

const MODELS = [
	{ modelId: 'seedream-4.5', caps: ['Image'] },
	{ modelId: 'seedance-2.0', caps: ['Video'] },
]

/** Starts a stand-in site and the app, and signs in with these accounts. */
export async function startSignedIn(
	name: Parameters<typeof startWebSite>[0],
	accounts: string[],
	nodes: object[] = [],
) {
	const site = await startWebSite(name)
	const userData = newUserData()
	settleUser(userData, { nodes, edges: [] })
	const app = await openApp(userData)
	const id = `${name}-web`
	await call(app.page, 'providers.upsert', { id, type: id, apiHost: site.url, models: MODELS })
	for (const [index, account] of accounts.entries()) {
		const signedIn = call(app.page, 'providers.session.open', { providerId: id, addAccount: index > 0 })
		await signInAs(account, userData)
		expect(await signedIn).toMatchObject({ status: 'unused' })
	}
	const order = (job: object) => call<{ jobId: string }>(app.page, 'jobs.enqueue', { providerId: id, ...job })
	return { ...app, site, order }
}

/** Waits until the newest job has these values. */
export const newestJob = (page: Page, job: object) =>
	vi.waitFor(async () => {
		const { rows } = await call<{ rows: JobRecord[] }>(page, 'jobs.list', {})
		expect(rows[0]).toMatchObject(job)
	}, 80_000)
