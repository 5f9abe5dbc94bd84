/*
 * Tests the chat panel as a user meets it: choosing an agent, talking to it, and finding
 * everything again after a restart. Text goes in through real key presses, and the results are
 * read from the page. The tests in the smallest window compare the positions of elements, to make
 * sure that the panel neither covers the controls of a node nor pushes its own buttons out of
 * view.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { installAgent } from './agents/installAgent'
import { call, press, sees, viewRests } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'

const openPanel = (page: Page) => press(page, 'AI 代理对话 (ACP)')

/**
 * The click gives the text field the focus, without which the keys would go elsewhere. Enter sends
 * the message.
 */
async function write(page: Page, text: string): Promise<void> {
	await page.locator('[data-side-panel] textarea').click()
	await page.keyboard.type(text)
	await page.keyboard.press('Enter')
}

/** How many times the chat contains this text. */
const countOf = (page: Page, text: string) =>
	page.$eval('[role="dialog"] header + div', (chat, text) => chat.textContent.split(text).length - 1, text)

test('a newcomer installs a tool, chooses it, comes back and talks; after a restart all is there, once and whole', async () => {
	// The name belongs to no agent, so the folder is on the PATH from the start but holds nothing
	// for the app to find.
	const agent = installAgent('nothing-yet')
	const userData = newUserData()
	settleUser(userData)
	const env = { PATH: agent.path, SHELL: '' }
	const { app, page } = await openCanvas(userData, env)
	await openPanel(page)
	await press(page, '前往设置')

	const settings = await app.page('settings')
	await sees(settings, 'Claude Code')
	// The running app already has this folder on its PATH, so detecting again is enough to find
	// the tool.
	agent.install('claude-agent-acp')
	await press(settings, '重新检测')
	// The button exists before the tool can be chosen, so the wait is for it to be enabled.
	await settings.waitForSelector('section ::-p-text(设为默认):not([disabled])')
	await press(settings, '设为默认')
	await sees(settings, '已设为默认')
	await press(settings, '关闭设置')

	await write(page, 'say Good morning')
	// Once in the user's message and once in the answer. The agent also repeats the message, and
	// that copy must not show.
	await vi.waitFor(async () => expect(await countOf(page, 'Good morning')).toBe(2), 15_000)
	await app.quit()

	const { page: laterPage } = await openCanvas(userData, env)
	await openPanel(laterPage)
	await write(laterPage, 'recall')
	await sees(laterPage, 'You said: say Good morning')
	// The two from before the restart, and one in the answer to `recall`. More would mean that the
	// history the agent replays was added to the stored one.
	expect(await countOf(laterPage, 'Good morning')).toBe(3)

	// Four extra spaces make the text a block of code, whose lines are never wrapped.
	const code = 'harbour'.repeat(12)
	// The agent splits at each space and drops the first word with the space after it, so five
	// spaces here leave four. The word has 84 letters and no place to break.
	await write(laterPage, `say     ${code}`)
	await vi.waitFor(async () => expect(await countOf(laterPage, code)).toBe(2), 15_000)
	// A chat that is wider inside than outside would cut the line off. The block has to scroll by
	// itself.
	const isCut = await laterPage.$eval('[role="dialog"] header + div', (chat) => chat.scrollWidth > chat.clientWidth)
	expect(isCut).toBe(false)
})

test('in the smallest window the ways out are in sight, however much an agent complains that can’t start', async () => {
	const complaint = 'at Module._load (node:internal/modules/cjs/loader:1104:12)\n'.repeat(20)
	const agent = installAgent('claude-agent-acp', { diesAtStart: true, complaint })
	const userData = newUserData()
	settleUser(userData)
	const { page } = await openCanvas(userData, { PATH: agent.path, SHELL: '' })
	await page.setViewport({ width: 960, height: 600 })
	await call(page, 'agent.setSettings', { defaultCliId: 'claude' })
	await openPanel(page)
	await page.waitForSelector('[data-side-panel] ::-p-text(Module._load)')
	const bottoms = await page.$$eval('[data-side-panel], [data-side-panel] button', (all) =>
		all.map((one) => one.getBoundingClientRect().bottom),
	)
	// The panel comes before its buttons in the document, so its edge is `bottoms[0]`. If it is
	// also the largest, no button reaches below the panel.
	expect(Math.max(...bottoms)).toBe(bottoms[0])
})

test('in the smallest window the bars of a node make room for the panel and for a long name of the project', async () => {
	const userData = newUserData()
	const text = { type: 'prompt', width: 240, height: 160, data: { mode: 'input' } }
	// One text node ends at y 60 and the other starts at y 140, so there are 80 pixels between
	// them.
	const nodes = [
		{ id: 'a', type: 'image', x: 0, y: 0, width: 240, height: 240 },
		{ id: 'high', ...text, x: 300, y: -100 },
		{ id: 'low', ...text, x: 300, y: 140 },
	]
	settleUser(userData, { nodes, edges: [] })
	// The canvas name has 54 characters.
	const project = { id: 'p', name: 'The Lighthouse', canvases: [{ id: 'default-canvas', name: 'Storm '.repeat(9) }] }
	writeFileSync(join(userData, 'projects-and-canvases.json'), JSON.stringify({ projects: [project] }))
	const page = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await page.setViewport({ width: 960, height: 600 })
	await page.waitForSelector(OPEN_CANVAS)
	await page.locator('[data-node-id="a"]').click()
	await page.waitForSelector('.prompt-bar')
	await openPanel(page)
	await page.waitForFunction(() => {
		const [bar, panel] = ['.prompt-bar', '[data-side-panel]'].map((it) =>
			document.querySelector(it)?.getBoundingClientRect(),
		)
		return bar && panel && bar.left >= 0 && bar.right <= panel.left
	})

	const coveredTools = () =>
		page.$$eval('.node-toolbar button', (buttons) =>
			buttons.flatMap((button) => {
				const { x, y, width, height } = button.getBoundingClientRect()
				// Tests a point 4 pixels from either end, at half the height. For a button at x
				// 100 that is 32 wide, these are 104 and 128. If something else lies on top there,
				// the button's label is returned.
				const ends = [x + 4, x + width - 4].map((at) => document.elementFromPoint(at, y + height / 2))
				return ends.every((end) => button.contains(end)) ? [] : button.ariaLabel
			}),
		)
	for (const id of ['high', 'low']) {
		await page.locator(`[data-node-id="${id}"]`).click()
		await page.waitForSelector('.node-toolbar [aria-label="加粗"]')
		// Positions measured while the view still moves would be out of date when the points are
		// tested.
		await viewRests(page)
		expect(await coveredTools(), id).toEqual([])
	}
})
