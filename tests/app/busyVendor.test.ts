/*
 * Runs the app against a local vendor with few places, a retired model or an empty account, and
 * checks which orders reach the vendor and how the jobs end. `startWith` starts the vendor and an
 * app with a provider that points at it. The tests enqueue jobs through `call` or the canvas,
 * change the vendor's state while the app runs, and then compare the app's jobs with the orders in
 * `Room.taken` or `vendor.requests`.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type Board, hasEnded, type JobRecord } from '../../packages/shared'
import { call, orderFor } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { crowded, type Room } from './vendors/crowded'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor, type VendorApi } from './vendors/startVendor'

const apiKey = 'key-1'

async function startWith(...apis: VendorApi[]) {
	const vendor = await startVendor(...apis)
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await call(page, 'providers.upsert', { id: 'ark', type: 'doubao', apiKey, apiHost: `${vendor.url}/api/v3` })
	return { vendor, userData, app, page }
}

const order = async (page: Page, type: string, prompt: string, maker = {}): Promise<string> =>
	(await call<{ jobId: string }>(page, 'jobs.enqueue', { type, prompt, ...maker })).jobId
const jobsOf = async (page: Page) => (await call<{ rows: JobRecord[] }>(page, 'jobs.list', { limit: 100 })).rows

test('ten films and twenty pictures of one press all arrive from a vendor that works on three, though the app is killed', {
	timeout: 180_000,
}, async () => {
	const [films, pictures]: Room[] = [3, 3].map((places) => ({ places, taken: [], working: 0 }))
	const { app, page, userData } = await startWith(
		crowded(seedream({ apiKey }), pictures!, { isSlow: true }),
		crowded(seedance({ apiKey }), films!),
	)
	const names = [...Array(30).keys()].map((index) => `${index}`)
	await Promise.all(names.map((name, index) => order(page, index < 10 ? 'video_gen' : 'image_gen', name)))
	// More than three taken in both rooms means that places have been freed and filled again
	// before the kill.
	await vi.waitFor(() => expect(Math.min(films!.taken.length, pictures!.taken.length)).toBeGreaterThan(3), 60_000)
	// An order that is on its way during a kill would be lost. So the vendor refuses all orders for a minute first.
	films!.places = 0
	pictures!.places = 0
	await vi.waitFor(() => expect([films!.hasSentAway, pictures!.hasSentAway]).toEqual([true, true]), 60_000)
	// An active job without a `vendorTaskId` may be an order still on its way. A film that has one
	// can stay active, as it can be asked for after the restart; no picture may be active at all.
	const waiting = await vi.waitFor(async () => {
		const jobs = await jobsOf(page)
		expect(jobs.filter(({ status, vendorTaskId }) => status === 'active' && !vendorTaskId)).toEqual([])
		expect(jobs.filter(({ status, type }) => status === 'active' && type === 'image_gen')).toEqual([])
		return jobs.filter(({ status }) => status === 'queued')
	}, 60_000)
	// Comes before the checks on `waiting`, so the state just seen has little time to change.
	app.process.kill('SIGKILL')
	expect(waiting.length).toBeGreaterThan(10)
	expect(new Set(waiting.map(({ error }) => error))).toEqual(new Set(['Too many tasks at once']))
	// The places are opened after the old process is gone, so the orders from here on come from
	// the restarted app.
	await app.exit
	films!.places = 3
	pictures!.places = 3

	const later = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await vi.waitFor(async () => {
		const jobs = await jobsOf(later)
		expect(jobs.filter(({ status }) => status !== 'completed')).toEqual([])
		expect(jobs).toHaveLength(30)
	}, 120_000)
	const ordered = [
		...films!.taken.map(({ content }) => content[0].text),
		...pictures!.taken.map(({ prompt }) => prompt),
	]
	// Both sides are sorted as text, and duplicates stay in, so an order that is lost or taken
	// twice fails here.
	expect(ordered.sort()).toEqual(names.sort())
})

test('a retired default gives way to its successor for good; an empty account is named at once', async () => {
	let isEmpty = false
	const model = 'doubao-seedream-5-5-261028'
	const images = seedream({ apiKey, retired: [model] })
	// Reads `isEmpty` at each request, so the test can empty the account while the app runs. Other
	// methods than POST still reach `images`.
	const { vendor, page } = await startWith((request) => {
		if (!isEmpty || request.method !== 'POST') return images(request)
		return {
			status: 403,
			body: { error: { code: 'AccountOverdueError', message: 'The account has an overdue balance.' } },
		}
	})
	// Waits for the end of the job, whether it completed or failed, so the caller checks the
	// status.
	const settled = async (jobId: string) => {
		await vi.waitFor(async () => expect((await call<JobRecord>(page, 'jobs.get', jobId)).finishedAt).toBeTruthy(), 8000)
		return await call<JobRecord>(page, 'jobs.get', jobId)
	}
	const successor = 'doubao-seedream-5-0-pro-260628'
	// The first and the last order name the model, as a node does that has been generated before.
	for (const maker of [{ providerId: 'ark', model }, {}, { providerId: 'ark', model }]) {
		expect(await settled(await order(page, 'image_gen', 'Rain', maker))).toMatchObject({
			...{ status: 'completed', modelId: successor },
		})
	}
	// Three orders make four requests: one was spent on the retired model, and the later orders
	// went straight to its successor, even the one that names the old model.
	expect(vendor.requests.filter(({ method }) => method === 'POST')).toHaveLength(4)
	expect(await call(page, 'routes.resolve', 'text-to-image')).toEqual({ providerId: 'ark', modelId: successor })

	isEmpty = true
	expect(await settled(await order(page, 'image_gen', 'third'))).toMatchObject({
		...{ status: 'failed', error: expect.stringMatching(/no credit.*top it up/) },
	})
})

test('of nodes deleted while their orders wait, only one that comes back in time is paid for; the other can be tried again', async () => {
	// The one place is taken from the start, so the orders of the nodes have to wait.
	const room: Room = { places: 1, taken: [], working: 1 }
	const { page } = await startWith(crowded(seedream({ apiKey }), room))
	const size = { y: 0, width: 180, height: 180, layerId: 'l' }
	const nodes = ['kept', 'soon', 'late'].map((id, index) => ({ id, type: 'image', label: id, x: index * 220, ...size }))
	const layers = [{ id: 'l', name: 'L', color: '#10b981', visible: true, locked: false }]
	await call(page, 'canvas.save', { nodes, edges: [], layers })
	for (const { id } of nodes) await orderFor(page, id, id)
	const remove = async (id: string) => {
		await page.locator(`[data-node-id="${id}"]`).click()
		await page.keyboard.press('Delete')
		await page.waitForSelector(`[data-node-id="${id}"]`, { hidden: true })
	}
	const undo = async () => {
		await page.keyboard.down('Control')
		await page.keyboard.press('z')
		await page.keyboard.up('Control')
	}
	await remove('soon')
	await undo()
	await remove('late')
	// The vendor has to stay full until the deletion is saved. Three nodes less `late` leaves two.
	await vi.waitFor(async () => expect((await call<Board>(page, 'canvas.load', {})).nodes).toHaveLength(2), 15_000)
	const ordered = () => room.taken.map(({ prompt }) => prompt).sort()
	expect(ordered()).toEqual([])
	// Changes the object that `crowded` already holds; a new one wouldn't reach the vendor.
	Object.assign(room, { places: 3, working: 0 })
	// The job of `late` has to end too, though no order is made for it.
	await vi.waitFor(async () => expect((await jobsOf(page)).every(hasEnded)).toBe(true), 30_000)
	expect(ordered()).toEqual(['kept', 'soon'])

	await undo()
	await page.locator('[data-node-id="late"] ::-p-aria([name="重试"][role="button"])').click()
	await page.waitForSelector('[data-node-id="late"] img')
	expect(ordered()).toEqual(['kept', 'late', 'soon'])
})
