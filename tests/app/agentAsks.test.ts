import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board, JobRecord, StartedSession } from '../../packages/shared'
import { makeClip } from '../clips'
import { type AgentBehaviour, installAgent } from './agents/installAgent'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { startVendor } from './vendors/startVendor'

const canvasId = 'default-canvas'

/**
 * The session is started with nothing but a canvas id, so the provider and the default agent have
 * to be set before it.
 */
async function prepare(bin: string, cliId: string, behaviour: AgentBehaviour) {
	const apiKey = 'key-1'
	const agent = installAgent(bin, behaviour)
	const userData = newUserData()
	settleUser(userData)
	const video = readFileSync(makeClip(join(userData, 'made.mp4'), { size: '320x240', fps: 24, seconds: 2 }))
	const films = minimaxVideo({ apiKey, video })
	const vendor = await startVendor(minimaxImages({ apiKey }), films, chatCompletions({ apiKey }))
	onTestFinished(vendor.close)
	const { page } = await openCanvas(userData, { PATH: agent.path, SHELL: '' })
	const mm = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', mm)
	await call(page, 'agent.setSettings', { defaultCliId: cliId })
	await press(page, 'AI 代理对话 (ACP)')
	const { sessionId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	// The agent splits a prompt at its line breaks, so each argument becomes one command.
	const say = (...lines: string[]) => call(page, 'agent.prompt', { sessionId, text: lines.join('\n') })
	return { page, say, userData }
}

const add = (tempId: string, type: string, data?: object) => ({
	op: 'add_node',
	tempId,
	node: { type, label: tempId, data },
})
/**
 * A plain id means a node of the same proposal. An id such as `$run` is replaced by the agent with
 * the real id from an earlier plan.
 */
const wire = (sourceId: string, targetId: string) => ({ op: 'add_edge', sourceId, targetId })
/**
 * The JSON has to stay on one line, because the agent would take a second line for another
 * command. `JSON.stringify` without indentation sees to that.
 */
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
	// With `asksAs` set, the agent requests permission for each of these four tool calls, the
	// harmless ones included.
	await say(
		'call ping',
		'call read_canvas',
		'call list_providers',
		propose('Cats', ...pictures, film, wire('one', 'film')),
	)

	await sees(page, '生成：5 张图片、1 个视频？')
	expect(await jobsOf(page)).toEqual([])
	await press(page, '开始生成')
	// The card moves until the agent has stopped writing.
	await sees(page, '空闲')
	await press(page, '应用到画布')
	await vi.waitFor(async () => {
		// While there is no board, the destructuring throws and `waitFor` tries again.
		const { nodes } = (await call<Board>(page, 'canvas.load', { canvasId }))!
		expect(nodes.map(({ data }) => data?.status)).toEqual(Array.from({ length: 6 }, () => 'completed'))
	}, 40_000)
	// Four permissions were requested, but the chat shows one as granted by the user: the order.
	expect(await page.$$('::-p-text(已允许)')).toHaveLength(1)
})

test('who has agreed to everything is asked once it adds up, also when the app has woken the agent', async () => {
	const { page, say } = await prepare('claude-agent-acp', 'claude', {})
	await press(page, '自动授权')
	const films = (...ids: string[]) =>
		propose('Wolves', ...ids.map((id) => add(id, 'video', { prompt: `Wolf ${id}`, durationSec: 14 })))
	// A film of 14 seconds costs $1.12. Four come to $4.48 and are ordered without a question. The
	// fifth would bring the sum to $5.60, so it is asked about, although the user isn't the one
	// who started that turn.
	await say(films('one', 'two', 'three', 'four'), `later ${films('five')}`)
	const made = () => page.$$eval('[data-node-id] video', (films) => films.length)
	await expect.poll(made, { timeout: 40_000 }).toBe(4)
	await sees(page, '生成：1 个视频？≈ $1.12')
	// The fifth film must not be among the jobs while its question is open.
	expect(await jobsOf(page)).toHaveLength(4)
	await press(page, '开始生成')
	await expect.poll(made, { timeout: 40_000 }).toBe(5)
}, 120_000)

test('after a no, and after a stop, the next order waits for an answer, also when the app has woken the agent', async () => {
	const { page, say } = await prepare('claude-agent-acp', 'claude', {})
	await press(page, '自动授权')
	const films = (...ids: string[]) =>
		propose('Wolves', ...ids.map((id) => add(id, 'video', { prompt: `Wolf ${id}`, durationSec: 14 })))
	// Polls, because a job may reach the list a moment after the page has changed.
	const isOrdered = (count: number) => expect.poll(async () => (await jobsOf(page)).length).toBe(count)
	/** Waits for a question, checks that nothing was ordered before it, and refuses. */
	const isAsked = async (count: number) => {
		await page.waitForSelector('::-p-aria([name="开始生成"])')
		await isOrdered(count)
		await press(page, '拒绝')
		await sees(page, '空闲')
	}

	// The agent waits for the answer about the five films before it proposes the sixth. One film
	// alone would be cheap enough to pass, so the question about it comes from the refusal.
	await say(films('one', 'two', 'three', 'four', 'five'), films('six'))
	await sees(page, '生成：5 个视频？')
	await press(page, '拒绝')
	await isAsked(0)

	// A new message from the user lets `seven` through, which makes one job. `wait` keeps the turn
	// open, so that there is a reply to interrupt.
	await say(films('seven'), `later ${films('eight')}`, 'wait')
	await isOrdered(1)
	await press(page, '中断当前回复')
	await isAsked(1)

	const wolf = { op: 'delete_node', id: '$seven' }
	// Refusing the plan that deletes a node doesn't take back the order for `nine`: the jobs are
	// `seven` and `nine` when the question about `ten` comes.
	await say(propose('Another wolf', add('nine', 'video', { prompt: 'Wolf nine' }), wolf), `later ${films('ten')}`)
	await press(page, '拒绝')
	await isAsked(2)

	await say(films('eleven'), `later ${films('twelve')}`)
	await isOrdered(3)
	// The earlier films may be done by now, so this looks for the job that can still be cancelled.
	// Cancelling counts as a no, and `twelve` has to ask.
	const { id } = (await jobsOf(page)).find(({ status }) => status !== 'completed' && status !== 'failed')!
	await call(page, 'jobs.cancel', id)
	await isAsked(3)
}, 120_000)

test('the recipe that comes with the app ends in a film', { timeout: 180_000 }, async () => {
	const { page, say, userData } = await prepare('claude-agent-acp', 'claude', { asksAs: 'claude' })
	const write = (node: string) =>
		`call generate_media ${JSON.stringify({ node, modality: 'text', prompt: 'An ad line for shoes' })}`
	// Each inner list is what the agent does in one turn. A wave uses ids that the wave before it
	// has created, so it can't be sent any earlier.
	const waves = [
		[propose('Lines', add('first', 'prompt'), add('second', 'prompt'))],
		[write('$first'), write('$second')],
		['call read_node {"node":"$first"}', propose('Pictures', ...['run', 'jump'].map((id) => add(id, 'image')))],
		[
			propose(
				'Films',
				...['fast', 'high'].map((id) => add(id, 'video', { prompt: `The camera moves ${id}` })),
				wire('$run', 'fast'),
				wire('$jump', 'high'),
			),
		],
		[propose('Film', add('Final', 'video_composite'), wire('$fast', 'Final'), wire('$high', 'Final'))],
	]
	// A line gets one `later` for each wake it has to wait for. The agent strips one per turn, so
	// `later later X` is stored as `later X`, then as `X`, and is done at the second wake.
	await say(...waves.flatMap((lines, wave) => lines.map((line) => 'later '.repeat(wave) + line)))
	await sees(page, '生成：文本？')
	await press(page, '开始生成')
	for (const order of ['2 张图片', '2 个视频']) {
		await sees(page, `生成：${order}？`)
		await press(page, '开始生成')
		await press(page, '应用到画布')
	}

	await page.waitForSelector('::-p-text(Final)')
	await press(page, 'AI 代理对话 (ACP)')
	// The recipe file itself says what the app calls it in Chinese, so the test presses the button
	// by that name instead of keeping a copy.
	const recipe = readFileSync(join(userData, 'agent-workspace/.claude/skills/ad-video/SKILL.md'), 'utf8')
	await press(page, /called "(.+)" in Chinese/.exec(recipe)![1]!)
	await vi.waitFor(async () => {
		const { nodes } = (await call<Board>(page, 'canvas.load', { canvasId }))!
		// Films without a URL stay in the list as undefined, so the comparison fails until all are
		// made. Three are expected: `fast`, `high` and the one from the recipe. The composite has
		// a type of its own and isn't counted.
		const films = nodes.flatMap(({ type, data }) => (type === 'video' ? [data?.videoUrl] : []))
		expect(films).toEqual(Array.from({ length: 3 }, () => expect.stringContaining('vellora-asset://')))
	}, 40_000)
})
