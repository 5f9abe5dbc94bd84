import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { press } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'

test('a text is typed and formatted with its caret in place, is one undo step, and is saved', async () => {
	const userData = newUserData()
	const layer = { id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }
	const place = { x: 300, y: 200, width: 280, height: 180, layerId: 'main' }
	// As the menu adds it: described by its kind, without a text.
	const node = { ...place, id: 'a', type: 'prompt', label: '文本节点', description: '提示词', data: { text: '' } }
	settleUser(userData, { nodes: [node], edges: [], layers: [layer] })
	const page = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await page.waitForSelector(OPEN_CANVAS)
	const shown = () => page.$eval('[data-node-id="a"] .node-box', (box) => box.textContent)
	const field = () => page.$eval('[data-text-node-id="a"]', (area) => (area as HTMLTextAreaElement).value)
	const undo = async () => {
		await page.keyboard.down('Control')
		await page.keyboard.press('z')
		await page.keyboard.up('Control')
	}

	await press(page, '直接输入文本')
	await page.waitForSelector('[data-text-node-id="a"]:focus')
	await page.keyboard.type('salt ts')
	await page.keyboard.press('ArrowLeft')
	await page.keyboard.press('ArrowLeft')
	await page.keyboard.type('fla')
	await press(page, '加粗')
	await page.keyboard.type('!')
	expect(await field()).toBe('salt fla**!**ts')
	// The field's own undo: first what was typed last, then the format.
	await undo()
	await undo()
	expect(await field()).toBe('salt flats')

	await page.keyboard.press('Escape')
	expect(await shown()).toContain('salt flats')
	const isSaved = () => readFileSync(join(userData, 'canvas-default-canvas.json'), 'utf8').includes('salt flats')
	await vi.waitFor(() => expect(isSaved()).toBe(true))
	await undo()
	expect(await shown()).toContain('直接输入文本')
})
