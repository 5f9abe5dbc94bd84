/*
 * Runs the app against a local vendor server and checks that nothing is ordered more often than
 * the user asked, and that results still arrive. The first test kills the app with jobs in
 * different stages and starts it again on the same user data folder, where the jobs are stored.
 * The others slow the vendor's answers down, so that a job is still running while the test acts on
 * the page.
 */
import { existsSync } from 'node:fs'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { JOB_POLL_DELAY_MS } from '../../renderer/nodes/generation/watchJob'
import { call, orderFor, press } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'
import { storeJob } from './storeJob'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

test('an app killed at work goes on with its jobs, and no vendor is paid twice', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxImages({ apiKey }), minimaxVideo({ apiKey }))
	onTestFinished(vendor.close)
	// What has been ordered, one prompt per POST; vendors put it in different places in the body.
	// Sorting hides the order of arrival, but an order sent twice would still lengthen the list.
	const orders = () =>
		vendor.requests
			.filter(({ method }) => method === 'POST')
			.map(({ body }) => body.prompt ?? body.content[0].text)
			.sort()

	const userData = newUserData()
	settleUser(userData)
	const first = await startApp({ userData, env: SETTLED_ENV })
	const page = await first.page()
	await call(page, 'providers.upsert', {
		id: 'mm',
		type: 'minimax',
		apiKey,
		apiHost: `${vendor.url}/v1`,
		isDefault: true,
	})
	const enqueue = async (type: string, prompt: string) =>
		(await call<{ jobId: string }>(page, 'jobs.enqueue', { type, prompt, providerId: 'mm' })).jobId
	const film = await enqueue('video_gen', 'a film')
	await vi.waitFor(() => expect(orders()).toEqual(['a film']), 15_000)
	// Held back for a minute, the next answer can't come before the kill. The film's order has
	// already arrived, so it isn't the one delayed.
	vendor.answerNext({ afterMs: 60_000 })
	const picture = await enqueue('image_gen', 'a picture')
	await vi.waitFor(() => expect(orders()).toEqual(['a film', 'a picture']), 15_000)
	// Both jobs must have their vendorTaskId stored before the kill, as it is what the next start
	// has to go on with.
	await vi.waitFor(async () => {
		for (const id of [film, picture]) {
			expect(await call(page, 'jobs.get', id)).toMatchObject({ status: 'active', vendorTaskId: expect.any(String) })
		}
	}, 15_000)
	// This order reaches the vendor, but the app dies before the answer, so it never learns a
	// vendorTaskId.
	vendor.answerNext({ afterMs: 60_000 })
	const halfSent = await enqueue('video_gen', 'half sent')
	await vi.waitFor(() => expect(orders()).toContain('half sent'), 15_000)
	first.process.kill('SIGKILL')
	await first.exit

	// The state after a kill between storing a job and sending it. That moment is too short for a real kill.
	const input = { prompt: 'never sent', providerId: 'mm' }
	await storeJob(userData, { id: 'waiting', type: 'video_gen', input })

	const second = await startApp({ userData, env: SETTLED_ENV })
	const laterPage = await second.page()
	const get = (id: string) => call<JobRecord>(laterPage, 'jobs.get', id)
	await vi.waitFor(async () => expect(await get(film)).toMatchObject({ status: 'completed' }), 10_000)
	expect(existsSync(String((await get(film)).result?.path))).toBe(true)
	// Whether this order was accepted can't be known, so the job fails and isn't sent again. The
	// picture has a vendorTaskId, but one that is unknown after the restart.
	expect(await get(halfSent)).toMatchObject({ status: 'failed', error: expect.stringContaining('The app closed') })
	expect(await get(picture)).toMatchObject({ status: 'failed', error: expect.stringMatching(/^Unknown vendorTaskId /) })
	await vi.waitFor(async () => expect(await get('waiting')).toMatchObject({ vendorTaskId: expect.any(String) }), 15_000)
	// Four orders for four jobs: only the one that was never sent went out after the restart.
	expect(orders()).toEqual(['a film', 'a picture', 'half sent', 'never sent'])

	// Only the user's retry orders the picture again, and it is counted in `attempts`.
	await call(laterPage, 'jobs.retry', picture)
	await vi.waitFor(async () => expect(await get(picture)).toMatchObject({ status: 'completed', attempts: 1 }), 15_000)
	expect(existsSync(String((await get(picture)).result?.path))).toBe(true)
})

test('a finished picture reaches its node although nobody asks for it again', async () => {
	const apiKey = 'key-1'
	const draw = seedream({ apiKey })
	const vendor = await startVendor((request) => ({ ...draw(request), afterMs: 2000 }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	const node = { id: 'cat', type: 'image', label: 'Cat', x: 0, y: 0, width: 240, height: 240, data: {} }
	settleUser(userData, { nodes: [node], edges: [] })
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'o', type: 'doubao', apiKey, apiHost: `${vendor.url}/api/v3` })

	// Drops timers whose delay equals the poll delay and passes the others to the original
	// function, which is taken out first, or the replacement would call itself. The picture then
	// has to come without these polls.
	await page.evaluate((pollMs) => {
		const { setTimeout } = window
		const withoutPolls = (task: () => void, ms?: number) => (ms === pollMs ? 0 : setTimeout(task, ms))
		Object.assign(window, { setTimeout: withoutPolls })
	}, JOB_POLL_DELAY_MS)
	await page.locator('[data-node-id="cat"]').click()
	await page.locator('.prompt-bar textarea').click()
	await page.keyboard.type('A cat')
	await page.keyboard.press('Enter')
	await page.waitForSelector('[data-node-id="cat"] img', { timeout: 15_000 })
})

/** Clicks the same place twice. Another button is there by the second click. */
async function pressTwice(page: Page, button: string, another: string): Promise<void> {
	// The point is kept, because the button is gone by the second click.
	const { x, y } = await (await page.waitForSelector(button))!.clickablePoint()
	await page.mouse.click(x, y)
	await page.waitForSelector(another)
	// One more click, reported to the page as the second of a double click.
	await page.mouse.click(x, y, { clickCount: 2 })
}

test('a double click on “Cancel” never orders again', async () => {
	const apiKey = 'key-1'
	const draw = seedream({ apiKey })
	const vendor = await startVendor((request) => ({ ...draw(request), afterMs: 60_000 }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	const node = { id: 'cat', type: 'image', label: 'Cat', x: 0, y: 0, width: 240, height: 240, data: {} }
	settleUser(userData, { nodes: [node], edges: [] })
	const { app, page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'o', type: 'doubao', apiKey, apiHost: `${vendor.url}/api/v3` })
	await orderFor(page, 'cat', 'A cat')
	await page.locator('[data-node-id="cat"]').click()
	const send = '.prompt-bar [aria-label="发送"]'
	await pressTwice(page, '.prompt-bar [aria-label="取消"]', send)
	expect(await page.$(send)).not.toBeNull()

	await press(page, '任务记录')
	const records = await app.page('records')
	await press(records, '重试')
	const [cancel, retry] = ['取消', '重试'].map((name) => `::-p-aria([name="${name}"][role="button"])`)
	await pressTwice(records, cancel!, retry!)
	const jobs = await call<{ rows: JobRecord[] }>(records, 'jobs.list', {})
	// One row and one attempt: the retry pressed on purpose counted, and the second click on the
	// retry button added nothing.
	expect(jobs.rows).toMatchObject([{ status: 'failed', attempts: 1 }])
})
