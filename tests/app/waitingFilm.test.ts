/*
 * Checks that a film which depends on a picture is ordered with that picture as its first frame,
 * even if the app restarts in between. The first test writes the waiting state into the user data
 * before the app starts, and the second creates it by ordering on the canvas. Both then read the
 * requests that the vendor recorded, since only these show what was really ordered and how often.
 * The files of the first test have to be written between the two runs of the app.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board } from '../../packages/shared'
import { call, orderFor, sees } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'
import { storeJob } from './storeJob'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { startVendor, type VendorAnswer } from './vendors/startVendor'

test('a film that waits for its first frame reaches its node, though the app was closed and another canvas is open', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxImages({ apiKey }), minimaxVideo({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	// This run only stores the provider. It ends before the files below are written, so no running
	// app works on the same user data.
	const first = await startApp({ userData, env: SETTLED_ENV })
	const mm = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(await first.page(), 'providers.upsert', mm)
	await first.quit()

	// The nodes that a plan leaves on the canvas when the user has agreed to it.
	const node = (id: string, data: object) => ({
		id,
		type: id,
		label: id,
		layerId: 'l',
		x: 0,
		y: id === 'video' ? 400 : 0,
		width: 180,
		height: 320,
		data,
	})
	const nodes = [
		node('image', { jobId: 'picture', status: 'active' }),
		node('video', { jobId: 'film', status: 'waiting-upstream' }),
	]
	const layers = [{ id: 'l', name: 'L', color: '#10b981', visible: true, locked: false }]
	settleUser(userData, { nodes, edges: [], layers })
	const input = { prompt: 'A cat', providerId: 'mm' }
	await storeJob(userData, { id: 'picture', type: 'image_gen', input })
	// The ids tie the files together: `waitJobId` names the stored picture job, `nodeId` the video
	// node and `canvasId` a canvas of the manifest. The input has no picture and its mode is t2v,
	// so a first frame in the vendor's request can only come from the slot.
	const chain = {
		jobId: 'film',
		planId: 'plan',
		canvasId: 'default-canvas',
		nodeId: 'video',
		jobType: 'video_gen',
		input: { prompt: 'The cat jumps', mode: 't2v', providerId: 'mm' },
		slots: [{ waitJobId: 'picture', fill: 'imageAssetUrl' }],
		targetLabel: 'The jump',
		createdAt: 1,
	}
	writeFileSync(join(userData, 'agent-chains.json'), JSON.stringify([chain]))
	const canvases = ['default-canvas', 'other'].map((id) => ({ id, name: id, createdAt: 1 }))
	const projects = [{ id: 'p', name: 'P', createdAt: 1, canvases }]
	// The film's node is on `default-canvas`, so opening `other` makes its canvas the one in the
	// background.
	const manifest = { projects, activeProjectId: 'p', activeCanvasId: 'other', updatedAt: 1 }
	writeFileSync(join(userData, 'projects-and-canvases.json'), JSON.stringify(manifest))

	const second = await startApp({ userData, env: SETTLED_ENV })
	const page = await second.page()
	const load = (canvasId: string) => call<Board | null>(page, 'canvas.load', { canvasId })
	// A vendor's task id shows that the film was ordered while the other canvas was open.
	// Switching earlier would no longer test that.
	await vi.waitFor(async () => {
		expect(await call(page, 'jobs.get', 'film')).toMatchObject({ vendorTaskId: expect.any(String) })
	}, 20_000)
	await call(page, 'canvas.setActive', { projectId: 'p', canvasId: 'default-canvas' })
	await vi.waitFor(async () => {
		const board = (await load('default-canvas'))!
		const data = board.nodes.find(({ id }) => id === 'video')?.data
		expect(data).toMatchObject({ status: 'completed', videoUrl: expect.stringContaining('vellora-asset://') })
	}, 40_000)
	// A canvas without a stored board counts as empty. The film must not land on the canvas that
	// was open when it was ordered.
	expect((await load('other'))?.nodes ?? []).toEqual([])
	const order = vendor.requests.find(({ path }) => path === '/v2/video_generation')
	expect(order?.body.content).toMatchObject([{ text: 'The cat jumps' }, { role: 'first_frame' }])
})

test('a film that is ordered while its picture is being made begins from that, also after a restart, or not at all', {
	timeout: 120_000,
}, async () => {
	const apiKey = 'key-1'
	const images = minimaxImages({ apiKey })
	// Each phase of the test replaces this function. For now picture orders are told to try again
	// after a second, so the picture can't be finished before the app quits.
	let paint = (): VendorAnswer | undefined => ({ status: 429, headers: { 'retry-after': '1' }, body: {} })
	// The first call of `images` only finds out whether the request is a picture order. If so, an
	// answer from `paint` wins, and undefined falls through to the real picture. What `images`
	// doesn't know goes on to the film vendor.
	const vendor = await startVendor(
		(request) => (request.method === 'POST' && images(request) && paint()) || images(request),
		minimaxVideo({ apiKey }),
	)
	onTestFinished(vendor.close)
	const userData = newUserData()
	const node = (id: string, type: string, x: number, y: number) => {
		return { id, type, label: id, layerId: 'l', x, y, width: 180, height: 180, data: {} }
	}
	const nodes = [node('cat', 'image', 0, 0), node('jump', 'video', 400, -100), node('fall', 'video', 400, 100)]
	const edges = ['jump', 'fall'].map((targetId) => ({ id: targetId, sourceId: 'cat', targetId }))
	settleUser(userData, {
		nodes,
		edges,
		layers: [{ id: 'l', name: 'L', color: '#10b981', visible: true, locked: false }],
	})
	const { app, page } = await openCanvas(userData)
	const mm = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', mm)
	await orderFor(page, 'cat', 'A cat')
	await orderFor(page, 'jump', 'It jumps')
	await sees(page, '等待「cat」')
	// The app quits only when it shows that the film is waiting, so the restart has a waiting film
	// to pick up.
	await app.quit()

	paint = () => undefined
	const later = (await openCanvas(userData)).page
	await later.waitForSelector('[data-node-id="jump"] video', { timeout: 40_000 })
	const films = () => vendor.requests.filter(({ path }) => path === '/v2/video_generation')
	// The array also fixes the count: one film so far, and it has a frame. An order sent without
	// waiting for the picture would show up here.
	expect(films().map(({ body }) => body.content)).toMatchObject([[{ text: 'It jumps' }, { role: 'first_frame' }]])

	// The refusal comes after 15 seconds, which leaves time to order the second film while its
	// picture still seems to be in the making.
	paint = () => ({ body: { base_resp: { status_code: 1026, status_msg: 'new_sensitive' } }, afterMs: 15_000 })
	await orderFor(later, 'cat', 'A dog')
	await orderFor(later, 'fall', 'It falls')
	await later.waitForSelector('[data-node-id="fall"] ::-p-text(“fall”等待的上游任务失败)', { timeout: 40_000 })
	await later.locator('[data-node-id="fall"] ::-p-aria([name="重试"][role="button"])').click()
	await sees(later, '「cat」生成失败')
	// The one order is that of `jump`. Neither the failed picture nor the press on retry may send
	// `fall` to the vendor.
	expect(films()).toHaveLength(1)
})
