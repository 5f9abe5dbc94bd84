/*
 * Drives text nodes in the running app through the keyboard, the mouse and the file chooser, and
 * compares what the page shows with what is saved in the canvas file or sent to the vendor. A
 * local vendor server plays the text model where one is needed, and the tests hold back its
 * answers to act while a text is still being made. Each test writes its own user data before it
 * opens the app, so none depends on another.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { PassThrough } from 'node:stream'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board } from '../../packages/shared'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { startVendor } from './vendors/startVendor'

test('a text is typed and formatted with its caret in place, is one undo step, and is saved', async () => {
	const userData = newUserData()
	const layer = { id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }
	const place = { x: 300, y: 200, width: 280, height: 180, layerId: 'main' }
	// A node as the menu adds it. Its description is the name of its type, and its text is empty.
	const node = { ...place, id: 'a', type: 'prompt', label: '文本节点', description: '提示词', data: { text: '' } }
	settleUser(userData, { nodes: [node], edges: [], layers: [layer] })
	const { page } = await openCanvas(userData)
	// Reads what the node displays, whereas field below reads the raw Markdown in its textarea.
	const shown = () => page.$eval('[data-node-id="a"] .node-box', (box) => box.textContent)
	const field = () => page.$eval('[data-text-node-id="a"]', (area) => (area as HTMLTextAreaElement).value)
	const undo = async () => {
		await page.keyboard.down('Control')
		await page.keyboard.press('z')
		await page.keyboard.up('Control')
	}

	await press(page, '直接输入文本')
	await page.waitForSelector('[data-text-node-id="a"]:focus')
	// Seven letters and two steps left put the caret at 5, so 'fla' gives 'salt flats' with the
	// caret at 8. Bold then has to leave the caret between its two pairs of asterisks, which is
	// where the '!' shows up.
	await page.keyboard.type('salt ts')
	await page.keyboard.press('ArrowLeft')
	await page.keyboard.press('ArrowLeft')
	await page.keyboard.type('fla')
	await press(page, '加粗')
	await page.keyboard.type('!')
	expect(await field()).toBe('salt fla**!**ts')
	// The text field has its own undo. It first removes the letters that were typed last, and then the format.
	await undo()
	await undo()
	expect(await field()).toBe('salt flats')

	// Escape ends the editing, so the next Control+Z reaches the canvas instead of the text field.
	await page.keyboard.press('Escape')
	expect(await shown()).toContain('salt flats')
	const isSaved = () => readFileSync(join(userData, 'canvas-default-canvas.json'), 'utf8').includes('salt flats')
	// The save has to be seen before the undo, which takes the text away again.
	await vi.waitFor(() => expect(isSaved()).toBe(true), 15_000)
	await undo()
	// The canvas takes back the whole edit in one step, and the node again shows the words that
	// were pressed at the start.
	expect(await shown()).toContain('直接输入文本')
})

test('what is written while a text is made becomes the next prompt, and runs no commands', async () => {
	const vendor = await startVendor()
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'o', type: 'openai', apiKey: 'key-1', apiHost: `${vendor.url}/v1` })
	await page.keyboard.press('n')
	await press(page, '文本', 'menuitem')
	await page.waitForSelector('.prompt-bar textarea:focus')

	const choices = [{ index: 0, message: { role: 'assistant', content: 'Rain, then snow.' }, finish_reason: 'stop' }]
	// The body stays open until answer.end is called, so the text is still being made during all
	// the typing in between.
	const answer = new PassThrough()
	vendor.answerNext({ headers: { 'content-type': 'application/json' }, body: answer })
	await page.keyboard.type('The weather')
	await page.keyboard.press('Enter')
	// The prompt field is empty at this moment. If these keys got through to the canvas, Backspace
	// could act on the node, and the 'n' in 'and now' would open the menu as it did above.
	await page.keyboard.press('Backspace')
	await page.keyboard.type('and now')
	answer.end(JSON.stringify({ choices }))
	await sees(page, 'Rain, then snow.')
	// Nothing of 'The weather' may be left, and the arriving answer must not overwrite what was
	// typed since.
	expect(await page.$eval('.prompt-bar textarea', (field) => (field as HTMLTextAreaElement).value)).toBe('and now')
})

test('a click into a formatted text puts the caret there; the quick prompts work on that text', async () => {
	const vendor = await startVendor()
	onTestFinished(vendor.close)
	const userData = newUserData()
	const text = '## Salt **flats**\n\nWe see them at noon.'
	const node = { id: 'a', type: 'prompt', label: 'Scene', x: 300, y: 200, width: 280, height: 180, data: { text } }
	settleUser(userData, { nodes: [node], edges: [] })
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'o', type: 'openai', apiKey: 'key-1', apiHost: `${vendor.url}/v1` })
	// Measures where 'noon' is drawn in the rendered paragraph. The function returns undefined
	// until the paragraph exists, which makes waitForFunction try again.
	const noon = await page.waitForFunction(() => {
		const words = document.querySelector('[data-node-id="a"] p')?.firstChild
		if (!words?.textContent) return undefined
		const range = document.createRange()
		range.setStart(words, words.textContent.indexOf('noon'))
		range.setEnd(words, words.textContent.length)
		const { left, top, height } = range.getBoundingClientRect()
		// One pixel inside the left edge of the word, at half its height, so the click lands just
		// before the 'n'.
		return { x: left + 1, y: top + height / 2 }
	})
	const { x, y } = (await noon.jsonValue())!
	await page.mouse.click(x, y)
	await page.waitForSelector('[data-text-node-id="a"]:focus')
	await page.keyboard.type('high ')
	// The click must be translated from the rendered text to the Markdown source: 'noon' starts at
	// 15 in the paragraph but at 34 in the source, because the heading line takes 17 characters
	// and the line breaks 2.
	const written = text.replace('noon', 'high noon')
	expect(await page.$eval('[data-text-node-id="a"]', (area) => (area as HTMLTextAreaElement).value)).toBe(written)

	await press(page, '创意文案')
	// Until a request has come in, the body is undefined and the check fails, so waitFor tries
	// again.
	await vi.waitFor(() => expect(JSON.stringify(vendor.requests.at(-1)?.body)).toContain('at high noon.'), 10_000)
	expect(JSON.stringify(vendor.requests.at(-1)?.body)).not.toContain('赛博朋克')
})

test('texts that arrive while another canvas is open are in their nodes, or beside documents', async () => {
	const vendor = await startVendor()
	onTestFinished(vendor.close)
	const userData = newUserData()
	const place = { type: 'prompt', width: 280, height: 180 }
	const letter = { fileId: 'letter.txt', assetUrl: 'vellora-asset://asset/letter.txt', mode: 'file' }
	const nodes = [
		{ ...place, id: 'a', label: 'Slogan', x: 0, y: 0, data: {} },
		{ ...place, id: 'b', label: 'Letter', x: 0, y: 400, data: letter },
	]
	settleUser(userData, { nodes, edges: [] })
	mkdirSync(join(userData, 'assets'), { recursive: true })
	// UTF-16 with a byte order mark. Read as UTF-8, the letter would not contain the words that
	// the request is checked for below.
	writeFileSync(join(userData, 'assets/letter.txt'), '\ufeff晴天见', 'utf16le')
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'o', type: 'openai', apiKey: 'key-1', apiHost: `${vendor.url}/v1` })
	const answer = (content: string) => {
		const choices = [{ index: 0, message: { role: 'assistant', content }, finish_reason: 'stop' }]
		// Four seconds leave time to open the other canvas before the answer arrives.
		return { body: { choices }, afterMs: 4000 }
	}
	vendor.answerNext(answer('Cool and clear.'), answer('Till a clear day.'))
	for (const [index, { id }] of nodes.entries()) {
		await page.locator(`[data-node-id="${id}"]`).click({ offset: { x: 20, y: 20 } })
		await page.locator('.prompt-bar textarea').fill('In English')
		await page.keyboard.press('Enter')
		// Waiting for each request before the next click keeps the order fixed: the first answer
		// belongs to 'a', the second to 'b'.
		await vi.waitFor(() => expect(vendor.requests).toHaveLength(index + 1), 15_000)
	}
	expect(JSON.stringify(vendor.requests[1]!.body)).toContain('晴天见')
	await call(page, 'canvas.project.create', { name: 'Second' })
	const saved = () => JSON.parse(readFileSync(join(userData, 'canvas-default-canvas.json'), 'utf8')) as Board
	// The third node is the one added for the letter. Node 'a' had no content, so its text goes
	// into the node itself.
	await vi.waitFor(() => expect(saved().nodes).toHaveLength(3), 15_000)
	await vi.waitFor(() => expect(saved().nodes[0]!.data!.text).toBe('Cool and clear.'), 15_000)
	const { nodes: now, edges } = saved()
	// The document keeps its data unchanged; its answer is in a new node, which an edge from 'b'
	// points to.
	expect(now.slice(1).map(({ data }) => data)).toMatchObject([letter, { text: 'Till a clear day.', mode: 'display' }])
	expect(edges).toMatchObject([{ sourceId: 'b', targetId: now[2]!.id }])
})

test('an uploaded Markdown file reads as text at once, its code in colours', async () => {
	const userData = newUserData()
	const node = { id: 'a', type: 'uploadAsset', label: 'Notes', x: 0, y: 0, width: 280, height: 280, data: {} }
	settleUser(userData, { nodes: [node], edges: [] })
	const file = join(userData, 'notes.md')
	writeFileSync(file, '# Rain\n\n```js\nconst drops = 40\n```')
	const { page } = await openCanvas(userData)
	await page.locator('[data-node-id="a"]').click({ offset: { x: 20, y: 20 } })
	// The wait for the chooser has to begin before the click that opens it, hence both in one
	// Promise.all.
	const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '上传')])
	await chooser.accept([file])
	await page.waitForSelector('[data-node-id="a"][data-selected] h1')
	await page.waitForSelector('.code-word')
	const colors = await page.$$eval('.code-word', (words) => words.map((word) => getComputedStyle(word).color))
	// At least three different colours are needed, so code in one plain colour fails.
	expect(new Set(colors).size).toBeGreaterThan(2)
})
