import { createHash, randomBytes } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import type { PublishAccount, PublishAdapter, PublishPlatform } from '../../packages/shared'
import { call } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { startPublishSites } from './vendors/publishSites'
import { signInAs } from './webAccount'

async function startWithSites() {
	const sites = await startPublishSites()
	const userData = newUserData()
	settleUser(userData)
	mkdirSync(join(userData, 'assets'))
	const app = await startApp({ userData, env: { ...SETTLED_ENV, ...sites.env } })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	const addAsset = (name: string, bytes: Uint8Array) => {
		writeFileSync(join(userData, 'assets', name), bytes)
		return { name: name.replace(/\..*/, ''), url: `vellora-asset://asset/${name}` }
	}
	return { ...app, page, sites, addAsset }
}

async function signIn(page: Page, userData: string, platform: PublishPlatform, name: string): Promise<string> {
	const { accountId } = await call<{ accountId: string }>(page, 'publish.login.open', { platform, label: name })
	await signInAs(name, userData)
	await vi.waitFor(async () => {
		const accounts = await call<PublishAccount[]>(page, 'publish.accounts.list')
		const account = accounts.find(({ id }) => id === accountId)
		expect(account).toMatchObject({ status: 'logged_in', profile: { username: name } })
	}, 15_000)
	return accountId
}

const ADAPTERS = 'vellora-plugin://vellora.publish-adapters/main.js?test'

/** What the plugin brings that the app installs by itself. */
const loadAdapters = (page: Page) =>
	page.evaluate(
		`import(pageBridge.fileUtils.readableUrl('${ADAPTERS}')).then((plugin) => plugin.PLUGIN_ADAPTERS)`,
	) as Promise<Record<string, PublishAdapter>>

const film = Buffer.concat([Buffer.from([0, 0, 0, 24]), Buffer.from('ftypisom'), randomBytes(3_000_000)])

test('a film arrives whole, with its texts and its cover', async () => {
	const { page, userData, sites, addAsset } = await startWithSites()
	const accountId = await signIn(page, userData, 'douyin', 'mei')
	const video = addAsset('film.mp4', film)
	const cover = addAsset('cover.png', Buffer.from('\x89PNG\r\n\x1a\n and more', 'latin1'))
	const texts = { title: 'Rain on glass', content: 'Made at home.\nTwice.', tags: ['rain', 'glass'] }
	const jobId = crypto.randomUUID()
	const answer = await call(page, 'publish.run', {
		jobId,
		targets: [{ accountId, adapterKey: 'douyin:video' }],
		data: { kind: 'video', ...texts, video, cover },
		adapters: await loadAdapters(page),
	})
	expect(answer).toEqual({ jobId, result: { [accountId]: { ok: true, status: 'ok' } } })
	expect(sites.posts).toMatchObject([
		{
			host: 'creator.douyin.com',
			account: 'mei',
			title: 'Rain on glass',
			text: 'Made at home.\nTwice.  #rain #glass',
			files: [{ name: 'film.mp4', type: 'video/mp4', sha256: createHash('sha256').update(film).digest('hex') }],
			cover: { name: 'cover.png', type: 'image/png' },
		},
	])
}, 120_000)
