import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board, JobRecord, StartedSession } from '../../packages/shared'
import { type AgentBehaviour, installAgent } from './agents/installAgent'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { startVendor } from './vendors/startVendor'

const canvasId = 'default-canvas'

async function prepare(bin: string, cliId: string, behaviour: AgentBehaviour) {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxImages({ apiKey }), minimaxVideo({ apiKey }))
	onTestFinished(vendor.close)
	const agent = installAgent(bin, behaviour)
	const userData = newUserData()
	settleUser(userData)
	const app = await startApp({ userData, env: { ...SETTLED_ENV, PATH: agent.path, SHELL: '' } })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	const mm = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', mm)
	await call(page, 'agent.setSettings', { defaultCliId: cliId })
	await press(page, 'AI 代理对话 (ACP)')
	const { sessionId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	const say = (...lines: string[]) => call(page, 'agent.prompt', { sessionId, text: lines.join('\n') })
	return { page, say }
}

const add = (tempId: string, type: string, data?: object) => ({
	op: 'add_node',
	tempId,
	node: { type, label: tempId, data },
})
const wire = (sourceId: string, targetId: string) => ({ op: 'add_edge', sourceId, targetId })
const propose = (summary: string, ...ops: object[]) => `call propose_canvas_ops ${JSON.stringify({ summary, ops })}`
const jobsOf = async (page: Page) => (await call<{ rows: JobRecord[] }>(page, 'jobs.list', {})).rows

test.each([
	['claude-agent-acp', 'claude'],
	['opencode', 'opencode'],
	['gemini', 'gemini'],
] as const)('%s: five pictures and a film take two clicks, one before they are ordered', async (bin, asksAs) => {
	const { page, say } = await prepare(bin, asksAs, { asksAs })
	const pictures = ['one', 'two', 'three', 'four', 'five'].map((id) => add(id, 'image', { prompt: `Cat ${id}` }))
	const film = add('film', 'video', { prompt: 'The cat jumps' })
	await say(
		'call ping',
		'call read_canvas',
		'call list_providers',
		propose('Cats', ...pictures, film, wire('one', 'film')),
	)

	await sees(page, '生成5张图片和1个视频？')
	expect(await jobsOf(page)).toEqual([])
	await press(page, '开始生成')
	await press(page, '应用到画布')
	await vi.waitFor(async () => {
		const { nodes } = (await call<Board>(page, 'canvas.load', { canvasId }))!
		expect(nodes.map(({ data }) => data?.status)).toEqual(Array.from({ length: 6 }, () => 'completed'))
	}, 40_000)
	expect(await page.$$('::-p-text(已允许)')).toHaveLength(1)
})
