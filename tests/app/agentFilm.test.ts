import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board, StartedSession, TraceAnswer } from '../../packages/shared'
import { installAgent } from './agents/installAgent'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { startVendor } from './vendors/startVendor'

test('an agent proposes a picture and a film made from it: two clicks, and both arrive', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxImages({ apiKey }), minimaxVideo({ apiKey }))
	onTestFinished(vendor.close)
	const agent = installAgent()
	const userData = newUserData()
	settleUser(userData)
	const { page } = await openCanvas(userData, { PATH: agent.path, SHELL: '' })
	const mm = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', mm)
	await call(page, 'agent.setSettings', { defaultCliId: 'claude', autoApprovePermissions: false })
	const canvasId = 'default-canvas'
	await press(page, 'AI 代理对话 (ACP)')
	const { sessionId, traceId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })

	const add = (tempId: string, type: string, prompt: string) => ({
		op: 'add_node',
		tempId,
		node: { type, label: prompt, data: { prompt } },
	})
	// The edge makes the picture the source of the film, so the picture has to be finished before
	// the film can be ordered. Both ids are the temporary ones of this proposal.
	const wire = { op: 'add_edge', sourceId: 'cat', targetId: 'jump' }
	const ops = [add('cat', 'image', 'A cat'), add('jump', 'video', 'The cat jumps'), wire]
	const proposal = JSON.stringify({ summary: 'A cat that jumps', ops })
	await call(page, 'agent.prompt', { sessionId, text: `call propose_canvas_ops ${proposal}` })
	await press(page, '开始生成')
	await sees(page, 'A cat that jumps')
	// The card shows the proposal, but nothing is on the canvas before the second click. A missing
	// board counts as empty too.
	expect((await call<Board | null>(page, 'canvas.load', { canvasId }))?.nodes ?? []).toEqual([])
	await press(page, '应用到画布')

	await vi.waitFor(async () => {
		const { nodes } = (await call<Board>(page, 'canvas.load', { canvasId }))!
		// The array must have these two nodes in the order of the proposal, while their data may
		// hold more than is listed.
		expect(nodes.map(({ data }) => data)).toMatchObject([
			{ status: 'completed', imageUrl: expect.stringContaining('vellora-asset://') },
			{ status: 'completed', videoUrl: expect.stringContaining('vellora-asset://') },
		])
	}, 40_000)
	// The provider's host ends in `/v1`, but films are ordered under `/v2`.
	const order = vendor.requests.find(({ path }) => path === '/v2/video_generation')
	// The picture travels as the first frame, next to the prompt.
	expect(order?.body.content).toMatchObject([{ text: 'The cat jumps' }, { role: 'first_frame' }])
	const { spans } = await call<TraceAnswer>(page, 'trace.query', { traceId })
	const film = { status: 'ok', attributes: { modelId: 'MiniMax-H3', costUsd: 0.4 } }
	// The cost is recorded with the span of the job, so it can be looked up by the `traceId` of
	// the session.
	expect(spans.find(({ name }) => name === 'job.video_gen')).toMatchObject(film)
})
