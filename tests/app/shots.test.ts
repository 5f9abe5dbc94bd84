/*
 * Films a storyboard of ten shots while the image vendor first refuses the key and the app is
 * later killed. Three shots have pictures of their own and can be filmed at once; the other seven
 * need a generated picture first. After the key is corrected, a second press orders the rest, and
 * the restarted app has to finish all ten without ordering again. The video vendor's request list
 * lives in the test process, so it spans both runs of the app.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call, press, sees } from './pageSteps'
import { settleStoryboard } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { PICTURE } from './vendors/pictures'
import { startVendor } from './vendors/startVendor'

const SHOTS = 10
const OWN_PICTURES = 3

const shots = Array.from({ length: SHOTS }, (_, index) => ({ desc: `Wave ${index + 1}` }))
/**
 * Slot -1 holds the film and slots from 0 hold pictures: frameKey(1, -1) gives "EP01-S01-001:-1".
 */
const frameKey = (shot: number, slot: number) => `EP01-S01-${String(shot).padStart(3, '0')}:${slot}`

test('one press films ten shots, each once, whatever happens to the keys and the app', {
	timeout: 120_000,
}, async () => {
	const films = await startVendor(minimaxVideo({ apiKey: 'films', runningPolls: SHOTS }))
	const pictures = await startVendor(minimaxImages({ apiKey: 'pictures' }))
	onTestFinished(films.close)
	onTestFinished(pictures.close)
	const userData = newUserData()
	settleStoryboard(userData, shots, { activeScene: 'S01' })
	const { app, page } = await openCanvas(userData)
	const provider = (id: string, url: string, apiKey: string) =>
		call(page, 'providers.upsert', { id, type: 'minimax', name: id, apiKey, apiHost: `${url}/v1` })
	await provider('films', films.url, 'films')
	await provider('pictures', pictures.url, 'wrong')
	await call(page, 'routes.set', { task: 'text-to-image', providerId: 'pictures', modelId: 'image-01' })
	const own = await keepPictures(page, userData)

	await page.reload()
	await press(page, '批量生成')
	await sees(page, '≈ $3.20+')
	await press(page, '确认生成')
	await sees(page, 'invalid api key')
	// Just the POSTs count as orders, and the list is read anew at each call.
	const orders = () => films.requests.filter(({ method }) => method === 'POST').map(({ body }) => body)
	const ordered = () => orders().map(({ content }) => content[0].text)
	await vi.waitFor(() => expect(ordered()).toHaveLength(OWN_PICTURES), { timeout: 10_000 })

	await provider('pictures', pictures.url, 'pictures')
	await press(page, '批量生成')
	await press(page, '确认生成')
	// The kill has to wait until all ten records hold the vendor's task id. With it, the restarted
	// app can ask for a film that is already ordered.
	await vi.waitFor(async () => expect(await jobsWithTask(page)).toHaveLength(SHOTS), { timeout: 20_000 })
	app.process.kill('SIGKILL')
	await app.exit

	const { app: restarted, page: later } = await openCanvas(userData)
	await press(later, '批量生成')
	await sees(later, '渲染中')
	// All ten films are ordered by now, so the dialog has none left to count.
	expect(await later.$eval('[role="dialog"] b', (count) => count.textContent)).toBe('0')
	const framesOf = () => call<Record<string, string>>(later, 'project.getStoryboardFrames', { projectId: 'default' })
	const filmed = shots.map((_, index) => frameKey(index + 1, -1))
	await vi.waitFor(async () => expect(await framesOf()).toMatchObject(Object.fromEntries(filmed.map(aFile))), {
		timeout: 60_000,
		interval: 500,
	})
	expect(await framesOf()).toMatchObject(own)
	// The vendor may get the orders in any sequence, so both sides are sorted as text. Comparing
	// the whole list also catches a shot that was ordered twice.
	expect(ordered().toSorted()).toEqual(shots.map(({ desc }) => `${desc}, WS, Pan`).toSorted())
	await press(later, '取消')
	await later.waitForSelector('[aria-label="播放视频"]')

	await press(later, '任务记录')
	// The records are in a window of their own, yet the shot that is located there opens in the
	// main one.
	const records = await restarted.page('records')
	await press(records, '定位')
	await sees(later, '镜头详情')
	await later.keyboard.press('Escape')

	// The film can be ordered again on the canvas.
	await press(later, '送到画布')
	await later.locator('[data-node-id]:not([data-node-id="script"])').click()
	await later.waitForSelector('.prompt-bar textarea')
	// The first Enter puts the focus into the prompt, and the second one places the order.
	await later.keyboard.press('Enter')
	await later.waitForSelector('.prompt-bar textarea:focus')
	await later.keyboard.press('Enter')
	await vi.waitFor(() => expect(orders()).toHaveLength(SHOTS + 1), { timeout: 10_000 })
	// The list now has two orders for Wave 1. indexOf finds the one from the batch, so the repeat
	// is compared to it with all its settings.
	expect(orders().at(-1)).toEqual(orders()[ordered().indexOf('Wave 1, WS, Pan')])
})

/**
 * Makes a pair of key and matcher for Object.fromEntries. The file's name isn't known beforehand,
 * so its scheme has to do.
 */
const aFile = (key: string) => [key, expect.stringMatching(/^vellora-asset:/)]

/** Gives the first shots pictures that the user has uploaded. */
async function keepPictures(page: Page, userData: string): Promise<Record<string, string>> {
	const filePath = join(userData, 'own.png')
	writeFileSync(filePath, PICTURE.png)
	const { assetUrl } = await call<{ assetUrl: string }>(page, 'assets.ingestPath', { filePath, mimeType: 'image/png' })
	// One uploaded file serves three shots, under the keys EP01-S01-001:0 to EP01-S01-003:0.
	const entries = Array.from({ length: OWN_PICTURES }, (_, index) => ({ key: frameKey(index + 1, 0), value: assetUrl }))
	await call(page, 'project.setStoryboardFrames', { projectId: 'default', entries })
	return Object.fromEntries(entries.map(({ key, value }) => [key, value]))
}

const jobsWithTask = async (page: Page) =>
	(await call<{ rows: JobRecord[] }>(page, 'jobs.list', { type: 'video_gen' })).rows.filter(
		({ vendorTaskId }) => vendorTaskId,
	)
