import { createHash, randomBytes } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import type { JobRecord, PublishAccount, PublishAdapter, PublishOutcomes, PublishPlatform } from '../../packages/shared'
import { call } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { startPublishSites } from './vendors/publishSites'
import { accountPage, signInAs } from './webAccount'

async function startWithSites() {
	const sites = await startPublishSites()
	const userData = newUserData()
	settleUser(userData)
	mkdirSync(join(userData, 'assets'))
	const { app, page } = await openCanvas(userData, { ...sites.env })
	const addAsset = (name: string, bytes: Uint8Array) => {
		writeFileSync(join(userData, 'assets', name), bytes)
		return { name: name.replace(/\..*/, ''), url: `vellora-asset://asset/${name}` }
	}
	return { ...app, page, sites, addAsset }
}

/** Returns a function that publishes a post like a page does. */
async function publisher(page: Page) {
	const adapters = await loadAdapters(page)
	return (data: object, targets: [accountId: string, adapterKey: string][], jobId?: string) =>
		call<{ result: PublishOutcomes }>(page, 'publish.run', {
			jobId,
			targets: targets.map(([accountId, adapterKey]) => ({ accountId, adapterKey })),
			data: { ...texts, ...data },
			adapters,
		})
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

/** Loads the adapters of the plugin that the app installs by itself. */
const loadAdapters = (page: Page) =>
	page.evaluate(
		`import(pageBridge.fileUtils.readableUrl('${ADAPTERS}')).then((plugin) => plugin.PLUGIN_ADAPTERS)`,
	) as Promise<Record<string, PublishAdapter>>

const film = Buffer.concat([Buffer.from([0, 0, 0, 24]), Buffer.from('ftypisom'), randomBytes(3_000_000)])
const picture = (name: string) => Buffer.from(`\x89PNG\r\n\x1a\n ${name}`, 'latin1')
const markOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

const texts = { title: 'Rain on glass', content: 'Made at home:\n<b>twice</b>.', tags: ['rain', 'glass'] }

test('films and pictures arrive whole at each platform, with their texts', async () => {
	const { page, userData, sites, addAsset } = await startWithSites()
	const douyin = await signIn(page, userData, 'douyin', 'mei')
	const bilibili = await signIn(page, userData, 'bilibili', 'li')
	const rednote = await signIn(page, userData, 'rednote', 'wen')
	const publish = await publisher(page)

	const video = addAsset('film.mp4', film)
	const cover = addAsset('cover.png', picture('cover'))
	const films = await publish({ kind: 'video', video, cover }, [
		[douyin, 'douyin:video'],
		[bilibili, 'bilibili:video'],
	])
	const posted = { ok: true, status: 'ok' }
	expect(films.result).toEqual({ [douyin]: posted, [bilibili]: posted })
	const images = ['a', 'b', 'c'].map((name) => addAsset(`${name}.png`, picture(name)))
	const lost = { name: 'lost', url: 'vellora-asset://asset/lost.png' }
	const post = (pictures: object[]) => publish({ kind: 'dynamic', images: pictures }, [[rednote, 'rednote:dynamic']])
	const error = 'The picture "lost" could not be read (HTTP 500)'
	expect((await post([...images, lost])).result).toEqual({ [rednote]: { ok: false, status: 'failed', error } })
	expect((await post(images)).result).toEqual({ [rednote]: posted })

	const arrived = { name: 'cover.png', type: 'image/png', sha256: markOf(picture('cover')) }
	expect(sites.posts).toMatchObject([
		{
			host: 'creator.douyin.com',
			account: 'mei',
			title: texts.title,
			text: `${texts.content}  #rain #glass`,
			files: [{ name: 'film.mp4', type: 'video/mp4', sha256: markOf(film) }],
			cover: arrived,
		},
		{
			host: 'member.bilibili.com',
			account: 'li',
			title: texts.title,
			text: texts.content,
			tags: texts.tags,
			files: [{ name: 'Rain on glass.mp4', sha256: markOf(film) }],
			cover: arrived,
		},
		{
			host: 'creator.xiaohongshu.com',
			account: 'wen',
			title: texts.title,
			text: `${texts.content} #rain# #glass#`,
			files: ['a', 'b', 'c'].map((name) => ({ name: `${name}.png`, sha256: markOf(picture(name)) })),
		},
	])
}, 240_000)

test('what a platform has not taken is never called published, and people are told why', async () => {
	const { page, userData, sites, addAsset } = await startWithSites()
	sites.speed = 100
	const accountId = await signIn(page, userData, 'douyin', 'mei')
	const publish = await publisher(page)
	const video = addAsset('film.mp4', film)
	const outcomeOf = async (data: object = {}) =>
		(await publish({ kind: 'video', video, ...data }, [[accountId, 'douyin:video']])).result[accountId]

	sites.refuses = true
	expect(await outcomeOf()).toMatchObject({
		status: 'unknown',
		error: expect.stringMatching(/^The site has not left its form — /),
	})
	sites.refuses = false
	expect(await outcomeOf({ title: 'A'.repeat(31) })).toMatchObject({
		status: 'failed',
		error: expect.stringContaining('30'),
	})
	const lost = { name: 'lost', url: 'vellora-asset://asset/lost.mp4' }
	expect(await outcomeOf({ video: lost })).toMatchObject({ status: 'failed', error: expect.stringContaining('500') })
	sites.lacks = '.editor'
	expect(await outcomeOf()).toMatchObject({
		status: 'failed',
		error: expect.stringMatching(/^The site has changed its page/),
	})
	sites.lacks = 'button[type=button]'
	expect(await outcomeOf()).toMatchObject({ status: 'failed', error: '未找到发布按钮(button)' })
	sites.forgotten.add('mei')
	expect(await outcomeOf()).toMatchObject({
		status: 'failed',
		error: expect.stringMatching(/^The account is signed out/),
	})
	expect(sites.posts).toEqual([])
}, 240_000)

test('a post waits while its account signs in, and keeps the app open when the last window is closed', async () => {
	const { page, userData, sites, addAsset, exit } = await startWithSites()
	const accountId = await signIn(page, userData, 'douyin', 'mei')
	await call(page, 'publish.login.open', { platform: 'douyin', accountId })
	const window = await accountPage(userData, '#chat:not([hidden])')
	const publish = await publisher(page)
	const jobId = crypto.randomUUID()
	const data = { kind: 'video', video: addAsset('film.mp4', film) }
	publish(data, [[accountId, 'douyin:video']], jobId).catch(() => {})
	await vi.waitFor(async () => {
		const { result } = await call<JobRecord>(page, 'jobs.get', jobId)
		expect(result).toEqual({ accounts: {}, current: { accountId, signingIn: true } })
	}, 15_000)

	await window.browser().close()
	await accountPage(userData, '#chat input[type=file]')
	await page.close()
	expect(await exit).toBe(0)
	expect(sites.posts).toMatchObject([{ account: 'mei' }])
}, 120_000)

test('a post that the site asks about first is published once people have answered there', async () => {
	const { page, userData, sites, addAsset } = await startWithSites()
	const accountId = await signIn(page, userData, 'douyin', 'mei')
	const publish = await publisher(page)
	const data = { kind: 'video', video: addAsset('film.mp4', film) }
	/** Publishes a post, and waits until the app knows that the site asks something. */
	const publishAsked = async (question: string, way: { isSlow?: boolean; isOverForm?: boolean } = {}) => {
		Object.assign(sites, { question, isSlow: false, ...way })
		const jobId = crypto.randomUUID()
		const posted = publish(data, [[accountId, 'douyin:video']], jobId)
		const window = await accountPage(userData, '#confirm')
		await vi.waitFor(async () => {
			const { result } = await call<JobRecord>(page, 'jobs.get', jobId)
			expect(result).toMatchObject({ current: { accountId, asked: true } })
		}, 15_000)
		return { window, outcome: async () => (await posted).result[accountId] }
	}

	const closed = await publishAsked('服务异常，请重试')
	await closed.window.close()
	expect(await closed.outcome()).toMatchObject({
		status: 'unknown',
		error: expect.stringMatching(/^The window was closed — the post may already have been submitted/),
	})
	expect(sites.posts).toEqual([])

	for (const way of [{ isSlow: true }, { isOverForm: true }]) {
		const answered = await publishAsked('请先完成身份验证', way)
		await answered.window.locator('#confirm').click()
		expect(await answered.outcome()).toEqual({ ok: true, status: 'ok' })
	}
	expect(sites.posts).toMatchObject([{ account: 'mei' }, { account: 'mei' }])
}, 360_000)

test('an account posts for the person whom it was first signed in as, and two posts at once both arrive', async () => {
	const { page, userData, sites, addAsset } = await startWithSites()
	const accountId = await signIn(page, userData, 'douyin', 'mei')
	const publish = await publisher(page)
	const post = (title: string) => {
		const data = { kind: 'video', title, video: addAsset(`${title}.mp4`, film) }
		return publish(data, [[accountId, 'douyin:video']])
	}
	const outcomes = await Promise.all([post('One'), new Promise((go) => setTimeout(go, 2_000)).then(() => post('Two'))])
	const posted = { ok: true, status: 'ok' }
	expect(outcomes.map(({ result }) => result[accountId])).toEqual([posted, posted])

	sites.forgotten.add('mei')
	await call(page, 'publish.login.open', { platform: 'douyin', accountId })
	await signInAs('li', userData)
	const { result } = await post('Three')
	expect(result[accountId]).toMatchObject({
		status: 'failed',
		error: expect.stringMatching(/^li is signed in there in place of mei/),
	})
	expect(sites.posts.map(({ title }) => title).sort()).toEqual(['One', 'Two'])
	const accounts = await call<PublishAccount[]>(page, 'publish.accounts.list')
	expect(accounts).toMatchObject([{ status: 'logged_out', profile: { username: 'mei' } }])
}, 240_000)
