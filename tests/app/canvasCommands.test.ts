/*
 * Drives the canvas and its extra windows with mouse and keys, and checks that a change made in
 * one window holds in the other. Both tests write a board into new user data, open the canvas on
 * it and then work in a second window, for layers or for shortcuts. The results are read from the
 * saved board, from the page, or after a second start with the same user data.
 */
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import type { Board, CanvasNode, Layer } from '#shared'
import { call, press } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'

const layer = (id: string): Layer => ({ id, name: id, visible: true, locked: false, color: '#10b981' })
const node = (id: string, x: number, more: Partial<CanvasNode> = {}): CanvasNode => {
	return { id, type: 'process', label: id, x, y: 0, width: 200, height: 100, layerId: 'base', data: {}, ...more }
}
const withControl = async (page: Page, key: Parameters<Page['keyboard']['press']>[0]) => {
	await page.keyboard.down('Control')
	await page.keyboard.press(key)
	await page.keyboard.up('Control')
}

test('a layer that is dragged while the canvas saves keeps its place; a deleted one comes back with one undo', async () => {
	const userData = newUserData()
	const nodes = [node('a', 0), node('b', 300, { layerId: 'sketch' }), node('c', 600, { layerId: 'notes' })]
	const edge = { id: 'e', sourceId: 'a', targetId: 'b', label: '', color: '', animated: true, style: 'curved' }
	settleUser(userData, { nodes, edges: [edge], layers: ['base', 'sketch', 'notes'].map(layer) })
	const { app, page } = await openCanvas(userData)
	// Asks for the saved board, not what the window shows, so it changes once the canvas has
	// saved. Layers `a` and `b` with 3 nodes give `['a,b', 3]`.
	const saved = async () => {
		const { layers, nodes } = await call<Board>(page, 'canvas.load', {})
		return [layers.map(({ id }) => id).join(), nodes.length]
	}
	await page.keyboard.press('l')
	const window = await app.page('layers')
	// Returns a point 15 pixels from the row's left edge and halfway down, where the drag takes
	// hold.
	const row = async (id: string) => {
		const place = await (await window.waitForSelector(`[data-entry-id="${id}"]`))!.boundingBox()
		return { x: place!.x + 15, y: place!.y + place!.height / 2 }
	}

	const [from, to] = [await row('notes'), await row('base')]
	await window.mouse.move(from.x, from.y)
	await window.mouse.down()
	await window.mouse.move(to.x, to.y, { steps: 5 })
	// The mouse button is still down here: adding a text node in the other window gives the canvas
	// something to save in the middle of the drag.
	await withControl(page, 'k')
	await page.keyboard.type('新建文本')
	await page.keyboard.press('Enter')
	await window.mouse.up()
	await vi.waitFor(async () => expect(await saved()).toEqual(['notes,base,sketch', 4]), 15_000)

	await window.mouse.move((await row('sketch')).x, (await row('sketch')).y)
	await window.locator('[data-entry-id="sketch"] [aria-label="删除图层"]').click()
	await press(window, '全部删除')
	await page.waitForSelector('[data-node-id="b"]', { hidden: true })
	await page.bringToFront()
	await page.keyboard.press('Escape')
	// One undo has to bring back the layer in its place, its node and the edge `e` that ended at
	// that node.
	await press(page, '撤销 (Ctrl+Z)')
	await vi.waitFor(async () => expect(await saved()).toEqual(['notes,base,sketch', 4]), 15_000)
	await page.waitForSelector('[data-edge-id="e"]')
})

test('a recorded key works in the open canvas, stands in its menu, and is still there after a restart', async () => {
	const userData = newUserData()
	settleUser(userData, { nodes: [node('a', 0)], edges: [], layers: [layer('base')] })
	const { app, page } = await openCanvas(userData)

	await withControl(page, 'k')
	await page.keyboard.type('快捷键')
	await page.keyboard.press('Enter')
	const window = await app.page('shortcuts')
	await window.locator('::-p-aria([name="搜索…"])').fill('group selected')
	await press(window, '修改快捷键')
	await withControl(window, 'j')
	// Moves to the button "Save" and presses it.
	await window.keyboard.press('Tab')
	await window.keyboard.press('Enter')

	// The group's label appears if the recorded key works, so the same steps can check the open
	// canvas and the one after the restart.
	const group = async (from: Page) => {
		await from.locator('[data-node-id="a"]').click()
		await withControl(from, 'j')
		await from.waitForSelector('[data-group-label]')
	}
	await group(page)
	await withControl(page, 'z')
	await page.waitForSelector('[data-group-label]', { hidden: true })
	await page.locator('[data-node-id="a"]').click({ button: 'right' })
	await page.waitForSelector('[role=menuitem] kbd')
	expect(await page.$eval('[role=menuitem] kbd', (key) => key.textContent)).toBe('Ctrl+J')
	await app.quit()

	const { page: later } = await openCanvas(userData)
	await group(later)
})
