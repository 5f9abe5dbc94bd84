/*
 * Runs the app against two local vendor servers and checks which one gets the orders after Ark is
 * switched off. Ark first accepts one job; from then on the canvas nodes, the storyboard batch and
 * an agent must all send their work to MiniMax. The totals expected at MiniMax add up over the
 * test, 2, then 4, then 5, so the steps depend on their order. The job that Ark had already taken
 * must still finish there.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { installAgent } from './agents/installAgent'
import { call, orderFor, press, viewRests } from './pageSteps'
import { settleStoryboard } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const apiKey = 'key-1'
const [SEEDANCE, SEEDREAM] = ['doubao-seedance-2-5-260628', 'doubao-seedream-5-5-261028']

const node = (id: string, type: string, x: number, data: object) => {
	return { id, type, label: id, layerId: 'main', x, y: -500, width: 320, height: 180, data }
}
/** Ark has made something for two of them before. */
const nodes = [
	node('old', 'video', 80, { providerId: 'ark', model: SEEDANCE }),
	node('new', 'video', 480, {}),
	node('picture', 'image', 880, { providerId: 'ark', model: SEEDREAM }),
]

test('once a provider is switched off it hears of nothing new: the other one makes what the bar promises', {
	timeout: 90_000,
}, async () => {
	const ark = await startVendor(seedream({ apiKey }), seedance({ apiKey }))
	const mini = await startVendor(minimaxImages({ apiKey }), minimaxVideo({ apiKey }))
	onTestFinished(() => Promise.all([ark.close(), mini.close()]).then(() => {}))
	// Counts POSTs alone, so requests with another method, such as GETs that ask after a running
	// job, leave the totals unchanged.
	const ordered = ({ requests }: typeof ark) => requests.filter(({ method }) => method === 'POST')
	const agent = installAgent()
	const userData = newUserData()
	settleStoryboard(userData, [{ desc: 'Waves' }])
	const boardFile = join(userData, 'canvas-default-canvas.json')
	const board = JSON.parse(readFileSync(boardFile, 'utf8'))
	// The three nodes join those that settleStoryboard wrote, and must be in the file before
	// openCanvas starts the app on this data.
	writeFileSync(boardFile, JSON.stringify({ ...board, nodes: [...board.nodes, ...nodes] }))
	const { page } = await openCanvas(userData, { PATH: agent.path, SHELL: '' })
	// Holds no key: the first upsert adds it, while the one that switches Ark off sends none.
	const old = { id: 'ark', type: 'doubao', name: 'Ark', apiHost: `${ark.url}/api/v3`, isDefault: true }
	await call(page, 'providers.upsert', { ...old, apiKey })
	await call(page, 'routes.set', { task: 'text-to-video', providerId: 'ark', modelId: SEEDANCE })
	const { jobId } = await call<{ jobId: string }>(page, 'jobs.enqueue', { type: 'video_gen', prompt: 'Rain' })
	// Ark must have the order before it is switched off; otherwise the job might not have left the
	// app yet.
	await vi.waitFor(() => expect(ordered(ark)).toHaveLength(1), 10_000)

	await call(page, 'providers.upsert', { ...old, enabled: false })
	await call(page, 'providers.upsert', { id: 'mm', type: 'minimax', apiKey, apiHost: `${mini.url}/v1` })
	for (const nodeId of ['old', 'new']) {
		await call(page, 'canvas.focusNode', { nodeId })
		// The node that names Ark and the node that names no provider must both end up at MiniMax.
		expect(await orderFor(page, nodeId, 'Rain')).toContain('MiniMax H3')
	}
	await vi.waitFor(() => expect(ordered(mini)).toHaveLength(2), 10_000)

	await call(page, 'canvas.focusNode', { nodeId: 'script' })
	await viewRests(page)
	await press(page, '批量生成')
	await press(page, '确认生成')
	await vi.waitFor(() => expect(ordered(mini)).toHaveLength(4), 20_000)

	await call(page, 'agent.setSettings', { defaultCliId: 'claude', autoApprovePermissions: false })
	await press(page, 'AI 代理对话 (ACP)')
	const { sessionId } = await call<{ sessionId: string }>(page, 'agent.startForCanvas', { canvasId: 'default-canvas' })
	const wish = JSON.stringify({ node: 'picture', modality: 'image', prompt: 'Snow' })
	await call(page, 'agent.prompt', { sessionId, text: `call generate_media ${wish}` })
	await press(page, '开始生成')
	await vi.waitFor(() => expect(ordered(mini)).toHaveLength(5), 10_000)

	await vi.waitFor(async () => {
		expect(await call<JobRecord>(page, 'jobs.get', jobId)).toMatchObject({ status: 'completed', providerId: 'ark' })
	}, 30_000)
	// Checked last, so that an order sent to Ark by any step above would show up here.
	expect(ordered(ark)).toHaveLength(1)
})
