/*
 * Tests how the app makes media through a web site on which users sign in with their own accounts.
 * Prompts are typed on the canvas or queued by a call, and a local site records each order with
 * the account that sent it. Most checks compare the newest job with that record, because a job
 * that is tried again must not order twice. The fields of the site, such as `exhausted`, `lacks`
 * and `silent`, are changed during a test and affect what the site answers from then on.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Browser, Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { fillDisk, newUserData, processesOf } from './startApp'
import { startWebSite } from './vendors/webSite'
import { accountPage, newestJob, openApp, signInAs, startSignedIn } from './webAccount'

const PROMPT = '.prompt-bar textarea'

const node = (id: string, type: string, x: number) => ({
	id,
	type,
	label: id,
	x,
	y: 0,
	width: 240,
	height: 240,
	data: {},
})

/**
 * Enter alone sends the prompt, so a line break is typed as Shift and Enter. "a\nb" becomes a,
 * Shift+Enter, b, Enter.
 */
const ask = async (page: Page, nodeId: string, prompt: string) => {
	await page.locator(`[data-node-id="${nodeId}"]`).click()
	await page.waitForSelector(PROMPT)
	await page.focus(PROMPT)
	for (const [index, line] of prompt.split('\n').entries()) {
		if (index > 0) {
			await page.keyboard.down('Shift')
			await page.keyboard.press('Enter')
			await page.keyboard.up('Shift')
		}
		await page.keyboard.type(line)
	}
	await page.keyboard.press('Enter')
}

/** Opens the settings of a web site that users sign in to. */
async function openAccounts(page: Page, browser: Browser, name: string): Promise<Page> {
	await call(page, 'windows.open', { role: 'settings', tab: 'ai_providers' })
	const window = await browser.waitForTarget((target) => target.url().includes('window=settings'))
	const settings = (await window.page())!
	await press(settings, '订阅账号', 'tab')
	await settings.locator(`::-p-text(${name})`).click()
	return settings
}

test('a node asks people to sign in, waits until they have, and makes its picture at the site', async () => {
	const site = await startWebSite('doubao')
	const userData = newUserData()
	settleUser(userData, { nodes: [node('a', 'image', 0)], edges: [] })
	const { page, quit } = await openApp(userData)
	const models = [{ modelId: 'seedream-4.5', caps: ['Image'] }]
	await call(page, 'providers.upsert', { id: 'doubao-web', type: 'doubao-web', apiHost: site.url, models })

	const prompt = 'A "cat" on a \\ roof\nwith <b>a hat</b>'
	await ask(page, 'a', prompt)
	const toDo = '::-p-text(请先登录，再关闭登录窗口)'
	const signIn = async () => {
		await sees(page, '需要先登录豆包才能生成')
		await press(page, '登录')
		await page.waitForSelector(`[role=status] ${toDo}`)
	}
	await signIn()
	// A retry while the sign-in window is still open must not fail or order anything. The node
	// itself then says what to do.
	await press(page, '重试')
	await page.waitForSelector(`[data-node-id="a"] ${toDo}`)
	// If the user closes the window without signing in, the app asks again.
	await (await accountPage(userData, '#entrance:not([hidden])')).browser().close()
	await signIn()
	// Asking for the state while the window is open must leave the window usable, because the next
	// step signs in there.
	expect(await call(page, 'providers.session.check', { providerId: 'doubao-web' })).toMatchObject({
		status: 'unchecked',
	})
	await signInAs('mei', userData)
	// The order continues without another press.
	await page.waitForSelector('[data-node-id="a"] img', { timeout: 60_000 })
	expect(await page.$(toDo)).toBeNull()
	// There is exactly one order in spite of the retry and the closed window. The quotes, the
	// backslash, the line break and the tags arrive unchanged behind the prefix.
	expect(site.orders).toMatchObject([
		{ account: 'mei', tool: 'image', text: `生成图片：${prompt}`, model: '模型 Seedream 4.5' },
	])

	// The sign-in also counts if the user closes the app instead of the window.
	call(page, 'providers.session.open', { providerId: 'doubao-web', addAccount: true }).catch(() => {})
	// With `stays`, only the test's connection ends and the window remains, so closing it is left
	// to the app's own quit.
	await signInAs('li', userData, { stays: true })
	await quit()
	expect(processesOf(userData)).toEqual([])
	const accounts = JSON.parse(readFileSync(join(userData, 'provider-sessions.json'), 'utf8'))
	expect(accounts).toMatchObject([{ status: 'logged_in' }, { providerId: 'doubao-web#2', status: 'unused' }])
}, 180_000)

test('an account without quota gives way to the next one, and a site that is in the way says so', async () => {
	const { page, browser, site, order } = await startSignedIn('doubao', ['mei', 'li'], [node('a', 'image', 0)])
	const settings = await openAccounts(page, browser, '豆包')
	// The settings opened in a window of their own. `ask` types with the keyboard, so the canvas
	// comes to the front first.
	await page.bringToFront()
	site.exhausted.add('mei')
	// The prompt contains the message of a used-up account. The app must not take it for one.
	await ask(page, 'a', '海报：免费次数已用完')
	await newestJob(page, { status: 'completed' })
	// The site records an order before it answers that the quota is used up, so the refused one of
	// the first account is in the list too.
	expect(site.orders.map(({ account }) => account)).toEqual(['mei', 'li'])
	const { accounts } = await call<{ accounts: object }>(page, 'providers.session.overview')
	expect(accounts).toMatchObject({ 'doubao-web': [{ parkedUntil: expect.any(Number) }, { status: 'logged_in' }] })

	// The settings were opened before the quota ran out, so they have to update by themselves.
	await sees(settings, '额度已用完')

	// The site has signed the first account out.
	site.forgotten.add('mei')
	// The mark of the used-up quota is removed, so that the app turns to the first account again
	// and finds it signed out.
	await call(page, 'providers.session.clearQuota', { accountId: 'doubao-web' })
	await order({ type: 'image_gen', prompt: 'A cow', model: 'seedream-4.5' })
	await newestJob(page, { status: 'completed', input: expect.objectContaining({ prompt: 'A cow' }) })
	const later = await call<{ accounts: object }>(page, 'providers.session.overview')
	expect(later.accounts).toMatchObject({ 'doubao-web': [{ status: 'unchecked' }, { status: 'logged_in' }] })

	// This model isn't among those the provider was set up with. The error has to name the control
	// that didn't switch.
	await order({ type: 'video_gen', prompt: 'A hen', model: 'seedance-2.0-fast' })
	await newestJob(page, { status: 'failed', error: expect.stringMatching(/did not switch its 模型 control/) })
	site.lacks = '[data-tool="image"]'
	await order({ type: 'image_gen', prompt: 'A cat', model: 'seedream-4.5' })
	// The page also shows the user's other chats. Their texts must not be in the error.
	await newestJob(page, { status: 'failed', error: expect.not.stringMatching(/A cow|免费次数/) })
	// Without a send button nothing can have been ordered, and the error has to tell the user so.
	site.lacks = '#send'
	await order({ type: 'image_gen', prompt: 'A dog', model: 'seedream-4.5' })
	await newestJob(page, { status: 'failed', error: expect.stringMatching(/no quota was used.*send button/) })
	// Two orders are from the first prompt, one per account, and one is for the cow. The three
	// failed jobs after that never reached the site.
	expect(site.orders).toHaveLength(3)
}, 180_000)

test('a download that falls silent is tried again soon, and holds up no other order', async () => {
	const { page, site, order } = await startSignedIn('doubao', ['mei'])
	// The next download gets 100 bytes and then nothing more, without an end. Pictures that the
	// page loads for itself don't use this up.
	site.silent = 1
	const picture = { type: 'image_gen', model: 'seedream-4.5' }
	const { jobId } = await order({ ...picture, prompt: 'A cat' })
	// At 0 the silent download has begun, so the second order is placed while the first one hangs.
	await expect.poll(() => site.silent, { timeout: 40_000 }).toBe(0)
	await order({ ...picture, prompt: 'A dog' })
	await newestJob(page, { status: 'completed', input: expect.objectContaining({ prompt: 'A dog' }) })
	expect(await call(page, 'jobs.get', jobId)).toMatchObject({ status: 'active' })
	await expect.poll(() => call(page, 'jobs.get', jobId), { timeout: 60_000 }).toMatchObject({ status: 'completed' })
	// Only the download is repeated. A third order would mean that the picture was made again.
	expect(site.orders).toHaveLength(2)
}, 180_000)

test('a film is ordered once, though the app is killed while the site makes it; a song comes though the disk is full', async () => {
	const first = await startSignedIn('doubao', ['mei'], [node('b', 'video', 0)])
	const { site, userData } = first
	// The film has to take long enough for the app to be killed while the site is still making it.
	site.takesMs = 10_000
	await ask(first.page, 'b', 'A cat walks')
	// The task id has to be known before the kill, since it is what the job has of the order at
	// the site.
	await newestJob(first.page, { type: 'video_gen', vendorTaskId: expect.any(String) })
	first.process.kill('SIGKILL')
	// The killed app can't clean up after itself. The next start waits until no process of this
	// user data is left.
	await vi.waitFor(() => expect(processesOf(userData)).toEqual([]), 10_000)
	const second = await openApp(userData)
	const { page } = second
	await newestJob(page, { type: 'video_gen', status: 'completed' })
	// The site asks for a confirmation before it makes a film. That reply belongs to the open
	// conversation and isn't counted, so one entry means one film.
	expect(site.orders).toMatchObject([
		{ tool: 'video', text: '生成视频：A cat walks', model: '模型 Seedance 2.0', format: '9:16 · 10s' },
	])

	site.takesMs = 1_000
	await call(page, 'jobs.enqueue', {
		type: 'music_gen',
		prompt: 'A song',
		providerId: 'doubao-web',
		model: 'doubao-music',
	})
	// The film and the song make two. The disk is filled only after the song has reached the site,
	// so the order itself isn't disturbed.
	await expect.poll(() => site.orders, { timeout: 30_000 }).toHaveLength(2)
	const free = fillDisk(second)
	// The space is freed only after the log names the accounts, so the app has met the full disk
	// by then. The song must still arrive.
	await expect.poll(second.log, { timeout: 30_000 }).toContain('[providers.accounts]')
	free()
	await newestJob(page, { type: 'music_gen', status: 'completed' })
}, 180_000)
