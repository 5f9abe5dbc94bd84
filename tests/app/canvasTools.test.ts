/*
 * Lets agents work on the canvas through MCP, from outside the app and from within, and checks
 * what they can see, propose and spend. For the outside tests, the running app writes a command
 * into `.claude.json`; `registered` waits for it and `connect` starts that command as an MCP
 * server. The proposals then wait in the app until the test presses apply or reject. The last test
 * has the app start an installed agent itself and reads its plan, transcript and trace.
 */
import { spawnSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Client } from '@modelcontextprotocol/sdk/client/index.js'
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ChatItem, SessionEntry, StartedSession } from '../../packages/shared'
import { installAgent } from './agents/installAgent'
import { call, press, sees } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'
import { openAiImages } from './vendors/openai'
import { startVendor } from './vendors/startVendor'

interface Entry {
	command: string
	args: string[]
	env: Record<string, string>
}

/** Waits until the running app has written its entry into the settings of Claude Code, and returns the entry. */
const registered = (userData: string, before?: Entry) =>
	vi.waitFor(() => {
		// `vi.waitFor` tries again after an error, so a file that is missing or half written at
		// this moment just means another round.
		const { mcpServers } = JSON.parse(readFileSync(join(userData, '.claude.json'), 'utf8'))
		const entry: Entry | undefined = mcpServers?.['vellora-canvas']
		// After a kill the old entry is still in the file. With `before`, the wait goes on until
		// the restarted app has written a different one.
		if (!entry || JSON.stringify(entry) === JSON.stringify(before)) throw new Error('Not registered yet')
		return entry
	}, 15_000)

async function connect(entry: Entry): Promise<Client> {
	const client = new Client({ name: 'outside', version: '1' })
	await client.connect(new StdioClientTransport(entry))
	onTestFinished(() => client.close())
	return client
}

const canvasId = 'default-canvas'
const cat = { id: 'n1', type: 'prompt', label: 'Cat', x: 0, y: 0, w: 300, h: 200, data: {} }
const addDog = { op: 'add_node', tempId: 'dog', node: { type: 'note', label: 'Dog' } }
const board = { nodes: [cat], edges: [], updatedAt: 1 }

test('agents outside the app find the canvas by their own settings, also after the app was killed', async () => {
	const userData = newUserData()
	settleUser(userData, board)
	// Starts with no servers, so the entry found later was written by the app.
	writeFileSync(join(userData, '.claude.json'), '{}')
	const { app, page } = await openCanvas(userData)
	const entry = await registered(userData)
	const client = await connect(entry)
	const tools = (await client.listTools()).tools.map(({ name }) => name)
	expect(tools).toEqual(expect.arrayContaining(['ping', 'generate_media', 'audio_split']))
	// This tool is only for agents that the app itself has given a task.
	expect(tools).not.toContain('submit_result')
	const answer = await client.callTool({ name: 'read_canvas' })
	expect(JSON.stringify(answer.content)).toContain('Cat')
	// The proposal alone doesn't put `Dog` on the board; that takes the button for applying,
	// pressed below.
	await client.callTool({ name: 'propose_canvas_ops', arguments: { summary: 'A dog', ops: [addDog] } })
	const conversations = () => call<SessionEntry[]>(page, 'agent.listSessionsForCanvas', { canvasId })
	await expect.poll(conversations).toMatchObject([{ title: expect.stringMatching(/^External \d\d:\d\d$/) }])
	await press(page, '查看')
	await sees(page, 'A dog')
	await press(page, '应用到画布')
	await expect.poll(() => client.callTool({ name: 'read_canvas' }).then(JSON.stringify)).toContain('Dog')

	app.process.kill('SIGKILL')
	await app.exit
	const { command, args, env } = entry
	// The old entry now leads to an app that is gone. The command has to end by itself, with
	// status 0 and a message, as `spawnSync` waits for its exit.
	const { status, stderr } = spawnSync(command, args, { env, input: '', encoding: 'utf8' })
	expect([status, stderr]).toEqual([0, expect.stringMatching(/^vellora canvas mcp: connect ECONNREFUSED/)])

	await startApp({ userData, env: SETTLED_ENV })
	const later = await connect(await registered(userData, entry))
	expect((await later.callTool({ name: 'ping' })).structuredContent).toMatchObject({
		ok: true,
		server: 'vellora-canvas',
	})
})

test('what an agent outside the app proposes twice is made as often as people apply it', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(openAiImages({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	writeFileSync(join(userData, '.claude.json'), '{}')
	const { page } = await openCanvas(userData)
	const openai = { id: 'oa', type: 'openai', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', openai)
	const client = await connect(await registered(userData))
	// Both proposals send these same ops, `tempId`s included, so the app has to keep them apart by
	// something else.
	const ops = ['cat', 'dog'].map((id) => ({
		...{ op: 'add_node', tempId: id },
		node: { type: 'image', label: id, data: { prompt: `A ${id}` } },
	}))
	const propose = () => client.callTool({ name: 'propose_canvas_ops', arguments: { summary: 'Two animals', ops } })
	await Promise.all([propose(), propose()])
	await press(page, '查看')
	await sees(page, '应用后会生成：2 张图片')
	expect(vendor.requests).toEqual([])
	// One of the two proposals is applied and the other refused, so of four possible pictures two
	// are made and ordered.
	await press(page, '应用到画布')
	await press(page, '拒绝')
	const pictures = () => page.$$eval('[data-node-id] img', (pictures) => pictures.length)
	await expect.poll(pictures, { timeout: 15_000 }).toBe(2)
	expect(vendor.requests).toHaveLength(2)
})

test('an agent works on its own canvas while people look at another, and its trace shows what it did and cost', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(openAiImages({ apiKey }))
	onTestFinished(vendor.close)
	const agent = installAgent()
	const userData = newUserData()
	settleUser(userData, board)
	const { app, page } = await openCanvas(userData, { PATH: agent.path, SHELL: '' })
	await call(page, 'agent.setSettings', { defaultCliId: 'claude', autoApprovePermissions: true })
	await call(page, 'providers.upsert', {
		id: 'oa',
		type: 'openai',
		apiKey,
		apiHost: `${vendor.url}/v1`,
		isDefault: true,
	})
	// Starts the agent before another canvas is created, so the plan has to be kept for
	// `canvasId`, whatever the page shows by then.
	const { sessionId, entryId, traceId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	await call(page, 'canvas.project.create', { name: 'Another' })

	// `genModelKey` joins the provider's id `oa`, set above, and the model's id with `::`.
	const data = { prompt: 'A dog', genModelKey: 'oa::gpt-image-2.6-flare' }
	const draw = { ...addDog, node: { type: 'image', label: 'Dog', data } }
	const proposal = JSON.stringify({ summary: 'A dog', ops: [draw] })
	// Each line asks for one tool call, with the arguments, if there are any, after the name.
	await call(page, 'agent.prompt', { sessionId, text: `call read_canvas\ncall propose_canvas_ops ${proposal}` })
	const plans = await vi.waitFor(async () => {
		const { plans } = await call<{ plans: object[] }>(page, 'canvas.waiting', { canvasId })
		expect(plans).toHaveLength(1)
		return plans
	}, 15_000)
	expect(plans[0]).toMatchObject({ canvasId, summary: 'A dog' })
	const chat = await call<ChatItem[]>(page, 'agent.loadTranscript', { canvasId, entryId })
	// `Cat` is on the board but not in the prompt, so finding it shows that the answer of
	// `read_canvas` is in the transcript.
	expect(JSON.stringify(chat)).toContain('Cat')

	await call(page, 'windows.open', { role: 'trace', traceId })
	const trace = await app.page('trace')
	for (const name of ['agent.turn', 'tool.read_canvas', 'tool.propose_canvas_ops']) await sees(trace, name)
	// The cost is checked after a click on the job's entry in the trace.
	await trace.locator('::-p-text(job.image_gen)').click()
	await sees(trace, '"costUsd": 0.04')
})
