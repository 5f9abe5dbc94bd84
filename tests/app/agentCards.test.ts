import { setTimeout as pause } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board, JobRecord, StartedSession } from '../../packages/shared'
import { installAgent } from './agents/installAgent'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { startVendor } from './vendors/startVendor'

const canvasId = 'default-canvas'

async function prepare() {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxImages({ apiKey }))
	onTestFinished(vendor.close)
	const agent = installAgent()
	const userData = newUserData()
	settleUser(userData)
	// Uses the same user data at each call, so a second `open` shows what the app has kept on
	// disk.
	const open = () => openCanvas(userData, { PATH: agent.path, SHELL: '' })
	const { app, page } = await open()
	const mm = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', mm)
	// Without automatic approval even a single cheap picture raises a question, which the tests
	// rely on.
	await call(page, 'agent.setSettings', { defaultCliId: 'claude', autoApprovePermissions: false })
	await press(page, 'AI 代理对话 (ACP)')
	return { vendor, open, app, page }
}

/**
 * `cat` becomes a node with the label "The cat" and the prompt "A cat".
 */
const picture = (tempId: string) => ({
	op: 'add_node',
	tempId,
	node: { type: 'image', label: `The ${tempId}`, data: { prompt: `A ${tempId}` } },
})
const propose = (summary: string, ...ops: object[]) => `call propose_canvas_ops ${JSON.stringify({ summary, ops })}`

/**
 * Compares the whole list, so a job too many fails as surely as one that isn't completed.
 */
const everythingMade = (page: Page, count: number) =>
	vi.waitFor(async () => {
		const { rows } = await call<{ rows: JobRecord[] }>(page, 'jobs.list', {})
		expect(rows.map(({ status }) => status)).toEqual(Array.from({ length: count }, () => 'completed'))
	}, 20_000)

/**
 * A canvas without a board counts as empty. A node without a picture yields undefined, which
 * doesn't match `anImage`.
 */
const picturesOn = async (page: Page) =>
	((await call<Board | null>(page, 'canvas.load', { canvasId }))?.nodes ?? []).map(({ data }) => data?.imageUrl)
const anImage = expect.stringContaining('vellora-asset://')

test('a card outlives its session, its agent and the app, and the records lead to it', async () => {
	const { vendor, open, app, page } = await prepare()
	const { sessionId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	await call(page, 'agent.prompt', { sessionId, text: propose('Two animals', picture('cat'), picture('dog')) })
	await press(page, '开始生成')
	await everythingMade(page, 2)
	await sees(page, 'Two animals')
	await press(page, '新会话')
	await sees(page, 'Two animals')
	// A killed process can't save anything on its way out, so the card has to be on disk already.
	app.process.kill('SIGKILL')
	// The next start uses the same folder, so the first process must be gone.
	await app.exit

	const { page: later } = await open()
	// Opens a different canvas, so that the card is out of view and `canvas.focusNode` has to lead
	// back to it.
	await call(later, 'canvas.canvas.create', { projectId: 'default-project', name: 'Another' })
	await sees(later, 'Another')
	const { rows } = await call<{ rows: JobRecord[] }>(later, 'jobs.list', {})
	// The node isn't on the canvas before its card is applied, yet the id in the job record must
	// find it.
	expect(await call(later, 'canvas.focusNode', { nodeId: rows[0]?.nodeId })).toMatchObject({ found: true })
	await sees(later, 'Two animals')
	await press(later, '应用到画布')
	await expect.poll(() => picturesOn(later)).toEqual([anImage, anImage])
	// One request for each picture: neither the restart nor applying the card has ordered anything
	// again.
	expect(vendor.requests.filter(({ path }) => path.includes('image'))).toHaveLength(2)
})

test('an agent that builds on its own picture goes on after the click, however late that is', async () => {
	const { page } = await prepare()
	const { sessionId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	const wire = { op: 'add_edge', sourceId: '$cat', targetId: 'dog' }
	// `$cat` gets its value from the answer to the first proposal, so the second one is kept for a
	// later turn.
	const steps = [propose('A cat', picture('cat')), `later ${propose('A dog like it', picture('dog'), wire)}`]
	await call(page, 'agent.prompt', { sessionId, text: steps.join('\n') })
	await press(page, '开始生成')
	await everythingMade(page, 1)
	// Agents collect news for less time than this, so they have been told by then.
	await pause(6000)
	await press(page, '应用到画布')
	await sees(page, 'A dog like it')
	await press(page, '开始生成')
	await press(page, '应用到画布')
	await expect.poll(() => picturesOn(page)).toEqual([anImage, anImage])
})

test('the panel hides neither what an agent adds first, nor a proposal above a long answer', async () => {
	const { page } = await prepare()
	const { sessionId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	await press(page, '自动授权')
	await call(page, 'agent.prompt', { sessionId, text: propose('A cat', picture('cat')) })
	// The new node must lie between the left edge of the window and the panel, not behind the
	// panel.
	await page.waitForFunction(() => {
		const [node, panel] = ['[data-node-id]', '[data-side-panel]'].map((it) =>
			document.querySelector(it)?.getBoundingClientRect(),
		)
		return node && panel && node.left >= 0 && node.right <= panel.left
	})

	// The same button switches automatic approval off again, so the dog has to wait for a click.
	await press(page, '自动授权')
	// The long answer follows the card and pushes it up, out of view.
	const text = [propose('A dog', picture('dog')), 'stream 200'].join('\n')
	await call(page, 'agent.prompt', { sessionId, text })
	await press(page, '开始生成')
	await press(page, '查看')
	// Focus on the card shows that the press has led to it.
	await page.waitForSelector('[data-choice]:focus')
})

/** Waits until both answers of a question are in view. Unlike a locator, this doesn't scroll to them. */
const answersInSight = (page: Page) =>
	page.waitForFunction(() => {
		// The newest question comes last in the document, so the last two buttons are its answers.
		// Before there are any, `chat` is undefined and the wait goes on.
		const buttons = [...document.querySelectorAll('[data-choice] button')].slice(-2)
		const chat = buttons[0]?.closest('.overflow-y-auto')?.getBoundingClientRect()
		const places = buttons.map((button) => button.getBoundingClientRect())
		return chat && places.every(({ top, bottom }) => top >= chat.top && bottom <= chat.bottom)
	})

test('in a long chat both answers to each question are in sight, or one press away, however long its card is', async () => {
	const { page } = await prepare()
	const { sessionId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	const say = (...lines: string[]) => call(page, 'agent.prompt', { sessionId, text: lines.join('\n') })
	const pings = Array.from({ length: 30 }, () => 'call ping')
	await say(...pings)
	await sees(page, '空闲')
	// Sixty lines make the card taller than the chat. In the proposal the line breaks are escaped,
	// so the agent still reads one command.
	const story = Array.from({ length: 60 }, (_, index) => `A cat, part ${index}`).join('\n')
	await say('call ping', propose(story, picture('cat')))
	await page.waitForSelector('[data-choice]')
	await answersInSight(page)
	// An answered question becomes smaller right before the next card appears. This does the same.
	await page.$eval('section[data-choice]', async (card) => {
		const [small, large] = [100, 400].map((height) => {
			const space = document.createElement('div')
			space.style.height = `${height}px`
			return space
		})
		card.before(small!)
		// The timeout is set inside the frame's callback and so runs after that frame, when the
		// page has been laid out with the small space.
		await new Promise((shown) => requestAnimationFrame(() => setTimeout(shown)))
		small!.remove()
		// Reading the size forces a layout without the small space. Otherwise the browser would
		// see both changes as one growth of 300 pixels and never a chat that shrinks.
		card.getBoundingClientRect()
		// Gives waiting microtasks, such as those of mutation observers, a turn between the two
		// changes.
		await undefined
		card.before(large!)
	})
	await answersInSight(page)
	await press(page, '开始生成')
	await sees(page, '应用到画布')
	await answersInSight(page)
	// Brings the top of the long card into view, which moves its answers out of sight below.
	await page.$eval('[data-choice]', (card) => card.scrollIntoView())
	await press(page, '查看')
	await answersInSight(page)
})

test('an agent that waits on another canvas says so, and is one press away', async () => {
	const { page } = await prepare()
	const { sessionId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	await sees(page, '就绪')
	// The session belongs to the first canvas, so its question now arises where the user isn't
	// looking.
	await call(page, 'canvas.canvas.create', { projectId: 'default-project', name: 'Another' })
	await sees(page, 'Another')
	await call(page, 'agent.prompt', { sessionId, text: propose('A cat', picture('cat')) })
	await sees(page, '“画布”的代理在等你做决定')
	await press(page, '查看')
	await press(page, '开始生成')
})
