import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { JobStore } from '../../main/features/jobs/jobStore'
import type { Board, JobRecord } from '../../packages/shared'
import { call } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { startVendor } from './vendors/startVendor'

test('a film that waits for its first frame reaches its node, though the app was closed and another canvas is open', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxImages({ apiKey }), minimaxVideo({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const first = await startApp({ userData, env: SETTLED_ENV })
	const mm = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(await first.page(), 'providers.upsert', mm)
	await first.quit()

	// What a plan leaves once somebody has agreed to it.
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
	const picture = { id: 'picture', type: 'image_gen', status: 'queued', progress: 0, input, attempts: 0, createdAt: 1 }
	await new JobStore(join(userData, 'jobs.db')).create(picture as JobRecord)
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
	const manifest = { projects, activeProjectId: 'p', activeCanvasId: 'other', updatedAt: 1 }
	writeFileSync(join(userData, 'projects-and-canvases.json'), JSON.stringify(manifest))

	const second = await startApp({ userData, env: SETTLED_ENV })
	const page = await second.page()
	const load = (canvasId: string) => call<Board | null>(page, 'canvas.load', { canvasId })
	await vi.waitFor(async () => {
		expect(await call(page, 'jobs.get', 'film')).toMatchObject({ vendorTaskId: expect.any(String) })
	}, 20_000)
	await call(page, 'canvas.setActive', { projectId: 'p', canvasId: 'default-canvas' })
	await vi.waitFor(async () => {
		const board = (await load('default-canvas'))!
		const data = board.nodes.find(({ id }) => id === 'video')?.data
		expect(data).toMatchObject({ status: 'completed', videoUrl: expect.stringContaining('vellora-asset://') })
	}, 40_000)
	expect((await load('other'))?.nodes ?? []).toEqual([])
	const order = vendor.requests.find(({ path }) => path === '/v2/video_generation')
	expect(order?.body.content).toMatchObject([{ text: 'The cat jumps' }, { role: 'first_frame' }])
})
