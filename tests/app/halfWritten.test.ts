/*
 * Checks where typed letters go when people do something else in the middle of a prompt. The
 * pattern is the same throughout: type a part, do a deed beside the field, type on without another
 * click, and compare the whole text. A letter that is missing, doubled or in the wrong field shows
 * up in that comparison, and so does one that worked as a shortcut. The tests cover the canvas
 * tools, the middle button, sent orders, the agent's panel, the library and the options of a
 * skill.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { StartedSession } from '../../packages/shared'
import { installAgent } from './agents/installAgent'
import { startBucket } from './buckets/startBucket'
import { call, press, sees, viewRests } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { startDisplay } from './startDisplay'
import { minimaxAudio } from './vendors/minimaxAudio'
import { PICTURE } from './vendors/pictures'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const FIELD = '.prompt-bar textarea'
/**
 * The given data comes last, so it can also replace the aspect ratio.
 */
const node = (id: string, type: string, x: number, data = {}) => {
	return { id, type, label: id, x, y: 0, width: 180, height: 180, data: { aspectRatio: '1:1', ...data } }
}
/**
 * The middle of an element in the coordinates of the window, which the mouse functions need.
 */
const middleOf = (page: Page, selector: string) =>
	page.$eval(selector, (element) => {
		const { x, y, width, height } = element.getBoundingClientRect()
		return { x: x + width / 2, y: y + height / 2 }
	})
const written = (page: Page, field: string) => page.$eval(field, (field) => (field as HTMLTextAreaElement).value)

test('a half-written prompt keeps the caret, whatever people press beside it, until they leave it', async () => {
	const userData = newUserData()
	settleUser(userData, { nodes: [node('cat', 'image', 0), node('dog', 'image', 300, { prompt: 'A dog' })], edges: [] })
	const { page } = await openCanvas(userData)
	const drag = async (from: string, [dx, dy]: [number, number], button: 'left' | 'middle' = 'left') => {
		// Measures anew for each drag, because earlier deeds move the nodes and the view.
		const { x, y } = await middleOf(page, from)
		await page.mouse.move(x, y)
		await page.mouse.down({ button })
		await page.mouse.move(x + dx, y + dy, { steps: 5 })
		await page.mouse.up({ button })
	}
	const pressEscape = () => page.keyboard.press('Escape')
	await page.locator('[data-node-id=cat]').click()
	await page.waitForSelector(`${FIELD}:focus`)
	// The view may still be moving after the click. A place measured during that would be wrong
	// when the mouse gets there.
	await viewRests(page)
	await page.keyboard.type('A')

	// Each deed comes with the letters typed after it, and together they spell "A calm village".
	// Some deeds type as well: the new name "Tom" and the tool key `v` must not end up in the
	// prompt.
	const deeds: [letters: string, deed: () => Promise<unknown>][] = [
		[' c', () => drag('[data-node-id=dog]', [20, 20], 'middle')],
		['a', () => drag('[data-node-id=cat]', [-40, -20])],
		[
			'l',
			() =>
				page
					.locator('[data-node-id=cat] .node-name')
					.click()
					.then(() => page.keyboard.type('Tom\n')),
		],
		['m', () => press(page, '展开输入框')],
		[' ', () => press(page, '信息')],
		['v', pressEscape],
		['i', () => press(page, '技能').then(pressEscape)],
		['l', () => page.locator('.minimap button').click()],
		['l', () => press(page, '适应视图 (Shift+1)')],
		['a', () => page.mouse.click(900, 40, { button: 'right' }).then(pressEscape)],
		['g', () => press(page, '清空画布').then(() => press(page, '取消'))],
		['e', () => press(page, '抓手平移模式 (Space)').then(() => page.keyboard.press('v'))],
	]
	let words = 'A'
	for (const [letters, deed] of deeds) {
		await deed()
		// Nothing clicks into the field here, so the deed itself has to leave or return the focus.
		await page.waitForSelector(`${FIELD}:focus`)
		await page.keyboard.type(letters)
		words += letters
		// Compared after each deed, so that a failure points to the deed that caused it.
		expect(await written(page, FIELD)).toBe(words)
	}
	const nodes = () => page.$$eval('[data-node-id]', (nodes) => nodes.length)
	// Clearing the canvas was cancelled and no key has deleted a node, so both are still there.
	expect(await nodes()).toBe(2)

	// The three ways to leave a prompt on purpose: Escape, a click beside the nodes, and a click
	// on another node.
	const leave: (() => Promise<unknown>)[] = [
		pressEscape,
		() => page.mouse.click(900, 40),
		() => page.locator('[data-node-id=dog]').click({ offset: { x: 9, y: 9 } }),
	]
	for (const deed of leave) {
		await page.locator('[data-node-id=cat]').click({ offset: { x: 9, y: 9 } })
		await page.locator(FIELD).click()
		await page.keyboard.type('!')
		await deed()
		// Once the prompt is left, a letter is a shortcut again: `c` has to choose the connecting
		// tool instead of going into the text.
		await page.keyboard.press('c')
		await page.waitForSelector('[data-tool=connect]')
		await page.keyboard.press('v')
	}
}, 120_000)

test('a pan with the middle button pastes nothing into the prompt', async () => {
	const userData = newUserData()
	settleUser(userData, { nodes: [node('cat', 'image', 0)], edges: [] })
	// Only a real display has a text that was selected last.
	const { page } = await openCanvas(userData, { DISPLAY: await startDisplay() })
	await page.locator('[data-node-id=cat]').click()
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.type('Rain')
	// The double click selects the word. Under X11 a selected text is what the middle button
	// pastes.
	await page.locator(FIELD).click({ count: 2, offset: { x: 9, y: 9 } })
	// Ends the selection in the field, so that the later "!" is added and doesn't replace the
	// word.
	await page.keyboard.press('End')
	await page.mouse.move(900, 40)
	await page.mouse.down({ button: 'middle' })
	await page.mouse.move(880, 60)
	await page.mouse.up({ button: 'middle' })
	await page.keyboard.type('!')
	// A paste would have left the word in the text a second time.
	expect(await written(page, FIELD)).toBe('Rain!')
})

test('what is typed after an order is the next prompt, and orders or deletes nothing', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxAudio({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, { nodes: [node('song', 'gen_music', 0), node('voice', 'audio', 400)], edges: [] })
	const { page } = await openCanvas(userData)
	const provider = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', provider)
	const nodes = () => page.$$eval('[data-node-id]', (nodes) => nodes.length)

	const song = '[data-node-id=song] textarea'
	await page.locator(song).click()
	await page.keyboard.type('slow piano')
	await press(page, '生成音乐')
	// The order adds a third node, and its appearance must not take the caret away from the song's
	// text.
	await vi.waitFor(async () => expect(await nodes()).toBe(3), 15_000)
	await page.keyboard.type(', a calm village')
	expect(await written(page, song)).toBe('slow piano, a calm village')

	await page.locator('[data-node-id=voice]').click()
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.type('Rain on glass')
	// Keeps the next order unanswered for a minute, so that all that follows happens while it is
	// running.
	vendor.answerNext({ afterMs: 60_000 })
	await page.keyboard.press('Enter')
	// Comes straight after the order, when the field may just be changing. It must not delete the
	// chosen node.
	await page.keyboard.press('Backspace')
	// The song was the first request, so the voice is the second.
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(2), 15_000)
	await page.keyboard.type('vi')
	// "vi" without its last letter leaves "v". The same `v` would choose a tool if the field had
	// lost the focus.
	await page.keyboard.press('Backspace')
	expect([await written(page, FIELD), await nodes()]).toEqual(['v', 3])
	// Having the focus isn't enough: the check includes the opacity, so a field that is faded out
	// completely counts as not visible.
	await page.waitForFunction(
		(field) => document.querySelector(field)?.checkVisibility({ opacityProperty: true }),
		{},
		FIELD,
	)
	// None of the letters typed since may have sent another order.
	expect(vendor.requests).toHaveLength(2)
}, 120_000)

test('who answers an agent goes on with the prompt, and who chooses a model for it with the message', async () => {
	const agent = installAgent()
	const userData = newUserData()
	settleUser(userData, { nodes: [node('cat', 'image', 0)], edges: [] })
	const { page } = await openCanvas(userData, { PATH: agent.path, SHELL: '' })
	// Without automatic approval the agent's request waits for an answer, which the test needs.
	await call(page, 'agent.setSettings', { defaultCliId: 'claude', autoApprovePermissions: false })
	await press(page, 'AI 代理对话 (ACP)')
	const message = '[data-side-panel] textarea'
	await page.waitForSelector(`${message}:focus`)
	await page.locator('[data-node-id=cat]').click()
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.type('A cat')

	const canvasId = 'default-canvas'
	const { sessionId } = await call<StartedSession>(page, 'agent.startForCanvas', { canvasId })
	// Sent by a call and not typed, so the caret stays in the prompt of the node while the agent
	// asks.
	await call(page, 'agent.prompt', { sessionId, text: 'ask edit notes.txt' })
	await page.locator('[data-answers] button').click()
	await page.waitForSelector('[data-answers]', { hidden: true })
	// The click on the answer took place in the side panel, yet the focus has to return to where
	// people were writing.
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.type(' naps')
	expect([await written(page, FIELD), await written(page, message)]).toEqual(['A cat naps', ''])

	await page.locator(message).click()
	await page.keyboard.type('Draw')
	await press(page, '模型', 'combobox')
	// Enter chooses the option that has the focus, so it has to wait for one.
	await page.waitForSelector('[role=option]:focus')
	await page.keyboard.press('Enter')
	// Now the message was being written, so the caret goes back there and not to the prompt of the
	// node.
	await page.waitForSelector(`${message}:focus`)
	await page.keyboard.type(' more')
	expect([await written(page, FIELD), await written(page, message)]).toEqual(['A cat naps', 'Draw more'])
}, 120_000)

test('a search in the library and a message to an agent stay out of a half-written prompt', async () => {
	const agent = installAgent()
	const bucket = await startBucket('oss')
	onTestFinished(bucket.close)
	// Gives the cloud tab a folder with one picture to open.
	bucket.objects.set('pictures/cat.png', { bytes: PICTURE.png, type: 'image/png' })
	const userData = newUserData()
	settleUser(userData, { nodes: [node('cat', 'image', 0)], edges: [] })
	const { page } = await openCanvas(userData, { PATH: agent.path, SHELL: '' })
	await call(page, 'agent.setSettings', { defaultCliId: 'claude', autoApprovePermissions: false })
	await call(page, 'storage.upsertConfig', { ...bucket.config, isDefault: true })
	await page.locator('[data-node-id=cat]').click()
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.type('A cat')

	const search = '[data-panel] input'
	await press(page, '风格')
	await page.waitForSelector(`${search}:focus`)
	await page.keyboard.type('noir')
	await press(page, '重置搜索')
	await page.keyboard.type('ink')
	// Resetting removes "noir" and keeps the caret in the search, so just "ink" is left, and the
	// prompt hasn't changed.
	expect([await written(page, FIELD), await written(page, search)]).toEqual(['A cat', 'ink'])
	await press(page, '云端资产', 'tab')
	await press(page, 'pictures')
	await sees(page, 'cat.png')
	// No text field was chosen in the cloud folder. These letters must not slip into the prompt,
	// which the last comparison shows.
	await page.keyboard.type('dog')
	// Escape leaves the library and gives the caret back to the prompt.
	await page.keyboard.press('Escape')
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.type(' naps')

	const message = '[data-side-panel] textarea'
	await press(page, 'AI 代理对话 (ACP)')
	await page.waitForSelector(`${message}:focus`)
	await press(page, '结束会话')
	// Ending the session removes the field, so the wait after the new session can't find the old
	// one.
	await page.waitForSelector(message, { hidden: true })
	await press(page, '新会话')
	await page.waitForSelector(`${message}:focus`)
	// A button of the canvas is pressed while the message has the focus. The line typed next must
	// still reach the agent, and its line break sends it.
	await press(page, '适应视图 (Shift+1)')
	await page.keyboard.type('ask edit notes.txt\n')
	await page.waitForSelector('[data-answers]')
	// Neither "dog" nor the message to the agent has got into the prompt.
	expect(await written(page, FIELD)).toBe('A cat naps')
}, 120_000)

test("what is typed into a skill's options is in the order that is sent at once", async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(seedream({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	// The skill is already chosen in the node's data, hence the 1 in the label of the button
	// below.
	settleUser(userData, { nodes: [node('cat', 'image', 0, { skills: ['enhance-prompt'] })], edges: [] })
	const { page } = await openCanvas(userData)
	const apiHost = `${vendor.url}/api/v3`
	await call(page, 'providers.upsert', { id: 'd', type: 'doubao', apiKey, apiHost, isDefault: true })
	await page.locator('[data-node-id=cat]').click()
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.type('A cat')

	await press(page, '技能 1')
	await page.locator('[role=dialog] [aria-expanded=false]').click()
	await page.locator('[aria-label=画幅比例]').click()
	await page.keyboard.type('21:9')
	// Pressed while the caret is still in the option, so its value must be taken over before the
	// order is put together.
	await press(page, '发送')
	await page.keyboard.type('Snow')
	// The prompt was emptied by the order, and the caret is back in it without a click.
	expect(await written(page, FIELD)).toBe('Snow')
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(1), 15_000)
	// The order holds the prompt as it was when sent, followed by the ratio from the option, and
	// not the later "Snow".
	expect(vendor.requests[0]!.body.prompt).toMatch(/A cat.*21:9/)
}, 120_000)
