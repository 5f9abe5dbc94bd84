/*
 * Orders one film in the canvas and follows its job through a killed app, a refused key and a
 * failed download. A local server plays the vendor with a clip made for the test, and answerNext
 * puts special answers before its usual ones. The server outlives both runs of the app, so its
 * list of requests can show that the film was ordered just once.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { h265, makeClip } from '../clips'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxVideo } from './vendors/minimaxVideo'
import { startVendor } from './vendors/startVendor'

const board = {
	nodes: [{ id: 'film', type: 'video', label: 'Rain', x: 0, y: 0, width: 320, height: 180, data: {} }],
	edges: [],
}

test('a film is ordered once and lands in its node, whatever happens to the app, its key and the download', async () => {
	const apiKey = 'key-1'
	const userData = newUserData()
	const clip = { size: '64x36', fps: 24, seconds: 1, more: h265('hvc1') }
	const video = readFileSync(makeClip(join(userData, 'made.mp4'), clip))
	const vendor = await startVendor(minimaxVideo({ apiKey, video }))
	onTestFinished(vendor.close)
	settleUser(userData, board)
	const { app, page } = await openCanvas(userData)
	const provider = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', provider)

	await page.locator('[data-node-id="film"]').click()
	await page.waitForSelector('.prompt-bar textarea')
	await page.keyboard.press('Enter')
	await page.waitForSelector('.prompt-bar textarea:focus')
	await page.keyboard.type('Rain on glass')
	await page.keyboard.press('Enter')
	const taken = [{ vendorTaskId: expect.any(String) }]
	// The task id shows that the vendor has accepted the order. The short interval lets the kill
	// follow soon after, before the film is done.
	await vi.waitFor(async () => expect(await jobsOf(page)).toMatchObject(taken), { timeout: 10_000, interval: 10 })
	app.process.kill('SIGKILL')
	await app.exit

	// Set before the restart, so that the first request of the new run is refused.
	vendor.answerNext({ status: 401 })
	const later = (await openCanvas(userData)).page
	await sees(later, '拒绝了 API Key')
	const made = { body: { task: { status: 'succeeded', content: { url: `${vendor.url}/film.mp4` } } } }
	// The next three requests get the finished task twice and then a 502. After that the usual
	// answers return, so the film can still arrive.
	vendor.answerNext(made, made, { status: 502 })
	await press(later, '重试')
	const film = await later.waitForSelector('[data-node-id="film"] video', { timeout: 30_000 })
	// The vendor has sent H.265, which this browser can't show, so the app must have converted the film.
	await vi.waitFor(async () => expect(await film!.evaluate(({ videoWidth }) => videoWidth)).toBe(64), 10_000)
	// Neither the restart nor the retry may count as another attempt.
	expect(await jobsOf(later)).toMatchObject([{ status: 'completed', attempts: 1 }])
	expect(vendor.requests.filter(({ method }) => method === 'POST')).toHaveLength(1)
})

const jobsOf = async (page: Page) => (await call<{ rows: JobRecord[] }>(page, 'jobs.list', {})).rows
