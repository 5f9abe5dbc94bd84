/*
 * Checks that a batch isn't handed to another provider unasked. The setup starts two local
 * vendors, opens a storyboard of twelve shots and registers both as providers, with Ark as the
 * default. The tests then let Ark refuse or run full, wait until the right number of jobs has
 * failed, and count the orders that reached MiniMax. That count has to stay at zero until a new
 * batch is ordered after the providers were changed.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call, press, sees } from './pageSteps'
import { settleStoryboard } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { crowded, type Room } from './vendors/crowded'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { PICTURE } from './vendors/pictures'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor, type VendorApi } from './vendors/startVendor'

const apiKey = 'key-1'
const shots = Array.from({ length: 12 }, (_, index) => ({ desc: `Wave ${index + 1}` }))

/** Opens a storyboard of twelve shots. Ark makes its pictures and films, and MiniMax could make them too. */
async function openStoryboard(...apis: VendorApi[]) {
	const ark = await startVendor(...apis)
	const mini = await startVendor(minimaxImages({ apiKey }), minimaxVideo({ apiKey }))
	onTestFinished(() => Promise.all([ark.close(), mini.close()]).then(() => {}))
	const userData = newUserData()
	settleStoryboard(userData, shots)
	mkdirSync(join(userData, 'assets'))
	// The second test uses this one file as the first frame of all twelve shots.
	writeFileSync(join(userData, 'assets', 'frame.png'), PICTURE.png)
	const { page } = await openCanvas(userData)
	const studio = { id: 'ark', type: 'doubao', name: 'Ark', apiHost: `${ark.url}/api/v3`, isDefault: true }
	await call(page, 'providers.upsert', { ...studio, apiKey })
	await call(page, 'providers.upsert', { id: 'mm', type: 'minimax', apiKey, apiHost: `${mini.url}/v1` })
	// Only POST requests count as orders, so other requests to MiniMax don't raise the number.
	return { page, studio, elsewhere: () => mini.requests.filter(({ method }) => method === 'POST').length }
}

/** Waits until the batch dialog has chosen this many shots, and orders them. */
async function order(page: Page, shots: number): Promise<void> {
	await press(page, '批量生成')
	await page.waitForSelector(`[role="dialog"] b::-p-text(${shots})`)
	await press(page, '确认生成')
	await page.waitForSelector('[role="dialog"]', { hidden: true })
}

/**
 * Counts over all batches so far, so a second batch adds to the number of the first.
 */
async function failedFor(page: Page, why: string): Promise<number> {
	const { rows } = await call<{ rows: JobRecord[] }>(page, 'jobs.list', { status: 'failed', limit: 50 })
	return rows.filter(({ error }) => error?.startsWith(why)).length
}

test('a batch whose provider refuses the key by and by is not made by another one until people choose that', {
	timeout: 120_000,
}, async () => {
	let drawn = 0
	const draw = seedream({ apiKey })
	const { page, elsewhere } = await openStoryboard((request) => {
		// The path is tested first, so film requests don't raise `drawn`. Pictures 1 to 3 pass,
		// and from the fourth on the key is taken out of the headers: 12 - 3 = 9 failures.
		const isRefused = request.path.includes('images') && ++drawn > 3
		return draw(isRefused ? { ...request, headers: {} } : request)
	}, seedance({ apiKey }))
	await order(page, 12)
	await vi.waitFor(async () => expect(await failedFor(page, 'Ark does not accept the API key')).toBe(9), 40_000)
	await sees(page, '首帧未能生成：Ark 不接受该 API Key')
	await order(page, 9)
	// The nine shots that were offered again fail again: 9 + 9 = 18.
	await vi.waitFor(async () => expect(await failedFor(page, 'Ark does not accept the API key')).toBe(18), 40_000)
	expect(elsewhere()).toBe(0)
	await call(page, 'providers.upsert', { id: 'mm', type: 'minimax', isDefault: true })
	await order(page, 9)
	// Nine shots need a picture and a film each, which makes 18 orders.
	await vi.waitFor(() => expect(elsewhere()).toBe(18), 40_000)
})

test('films that wait at a busy provider end when that is switched off, and the next batch offers them', {
	timeout: 120_000,
}, async () => {
	const room: Room = { places: 3, taken: [], working: 0 }
	const { page, studio, elsewhere } = await openStoryboard(crowded(seedance({ apiKey }), room, { workMs: 6000 }))
	// Index 0 gives `EP01-S01-001:0`, and index 11 gives `EP01-S01-012:0`.
	const keys = shots.map((_, index) => `EP01-S01-${`${index + 1}`.padStart(3, '0')}:0`)
	const entries = keys.map((key) => ({ key, value: 'vellora-asset://asset/frame.png' }))
	await call(page, 'project.setStoryboardFrames', { projectId: 'default', entries })
	await page.reload()
	await order(page, 12)
	await vi.waitFor(() => expect(room.taken).toHaveLength(3), 20_000)
	// Three films hold all the places by now, so the other nine of the twelve are still waiting.
	await call(page, 'providers.upsert', { ...studio, enabled: false })
	await vi.waitFor(async () => expect(await failedFor(page, 'Ark is switched off')).toBe(9), 40_000)
	await sees(page, '「Ark」尚未启用')
	expect([room.taken.length, elsewhere()]).toEqual([3, 0])
	await order(page, 9)
	// The frames are there already, so these are nine films and no pictures.
	await vi.waitFor(() => expect(elsewhere()).toBe(9), 40_000)
})
