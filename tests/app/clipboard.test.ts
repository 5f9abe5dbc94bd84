/*
 * Works the clipboard and drag and drop with real key and drag events, and checks which nodes and
 * wires each board then holds. The first test copies a wired node within a board and to a second
 * one, then drops a link and three files. The second cuts a node while its picture is still being
 * made, pastes it on another board, and ends with text copied from the prompt field. The state of
 * the clipboard carries over from step to step, so the order within a test matters.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page, Protocol } from 'puppeteer-core'
import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board } from '../../packages/shared'
import { call, orderFor, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

/**
 * Holds Control down while the keys are pressed in turn, so "ax" selects everything and then cuts
 * it. The cast only satisfies the type of the key names.
 */
async function pressCtrl(page: Page, keys: string): Promise<void> {
	await page.keyboard.down('Control')
	for (const key of keys) await page.keyboard.press(key as 'a')
	await page.keyboard.up('Control')
}

const box = { y: 0, width: 180, height: 320, data: {} }

test('nodes are copied to another board with their wires, and dropped files become nodes; one undo each', async () => {
	const userData = newUserData()
	settleUser(userData, {
		nodes: [
			{ ...box, id: 'shoe', type: 'image', label: 'Shoe', x: 0, data: { prompt: 'a shoe' } },
			{ ...box, id: 'film', type: 'video', label: 'Film', x: 300 },
		],
		edges: [{ id: 'shown', sourceId: 'shoe', targetId: 'film' }],
	})
	const { browser, ...app } = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	// A node's label is what stands before the first comma of its accessible name, be it a Latin
	// or a full-width comma. The order of the nodes in the page counts in the comparison.
	const labels = () => page.$$eval('[data-node-id]', (nodes) => nodes.map((node) => node.ariaLabel?.split(/[,，]/)[0]))
	const shows = (expected: string[]) => vi.waitFor(async () => expect(await labels()).toEqual(expected), 15_000)

	// Its field has the keyboard, and nothing of its own to copy.
	await page.locator('[data-node-id="film"]').click()
	await page.waitForSelector('.prompt-bar textarea:focus')
	await pressCtrl(page, 'c')
	await pressCtrl(page, 'v')
	await shows(['Shoe', 'Film', 'Film'])
	// The wires are read from the board the app has stored, not from the page. Two wires from the
	// shoe mean that the copied film kept its link to the picture.
	const wires = async () => (await call<Board>(page, 'canvas.load', {})).edges.map(({ sourceId }) => sourceId)
	await vi.waitFor(async () => expect(await wires()).toEqual(['shoe', 'shoe']), 15_000)

	await call(page, 'canvas.project.create', { name: 'Second' })
	await shows([])
	// The shoe was not copied, so the film arrives alone on the new board.
	await pressCtrl(page, 'v')
	await shows(['Film'])
	await pressCtrl(page, 'z')
	await shows([])

	const card = await page.waitForSelector('::-p-aria([name="图片"][role="button"])')
	const place = await card!.clickablePoint()
	const hand = await page.createCDPSession()
	// Sends the three events of a drag in the order a browser expects, all at the middle of the
	// same button. The mask 1 stands for copying.
	const drop = async (what: { items?: Protocol.Input.DragDataItem[]; files?: string[] }) => {
		const data = { items: [], ...what, dragOperationsMask: 1 }
		for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
			await hand.send('Input.dispatchDragEvent', { type, ...place, data })
	}
	await drop({ items: [{ mimeType: 'text/uri-list', data: 'http://127.0.0.1:9/page' }] })
	const files = ['red.png', 'auth.json', 'empty.png'].map((name) => join(userData, name))
	// Of the three files only the red picture can become a node. The sign-in file is already in
	// the folder, and this one has no bytes; both have to be named in a message instead.
	writeFileSync(files[2]!, '')
	await sharp({ create: { width: 40, height: 20, channels: 3, background: 'red' } }).toFile(files[0]!)
	await drop({ files })
	await sees(page, 'auth.json')
	await sees(page, '「empty.png」是空文件')
	await page.waitForSelector('[data-node-id] img')
	await shows(['red.png'])
	await pressCtrl(page, 'z')
	await shows([])
	// A link opens no window.
	expect(browser.targets().map((target) => target.url())).not.toContainEqual(expect.stringContaining('127.0.0.1:9'))
})

test('a picture that is cut while it is made arrives on the other board; a text that is pasted there becomes a node', async () => {
	const apiKey = 'key-1'
	const draw = seedream({ apiKey })
	// The delay of three seconds leaves time to cut the node before its picture arrives.
	const vendor = await startVendor((request) => ({ ...draw(request), afterMs: 3000 }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, { nodes: [{ ...box, id: 'boat', type: 'image', label: 'Boat', x: 0 }], edges: [] })
	const { page } = await openCanvas(userData)
	const apiHost = `${vendor.url}/api/v3`
	await call(page, 'providers.upsert', { id: 'd', type: 'doubao', apiKey, apiHost, isDefault: true })
	await orderFor(page, 'boat', 'a red boat')
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(1), 15_000)
	await pressCtrl(page, 'ax')
	await page.waitForSelector('[data-node-id]', { hidden: true })

	await call(page, 'canvas.project.create', { name: 'Second' })
	await sees(page, 'Second')
	await pressCtrl(page, 'v')
	// The first paste moves the node, so it keeps its id and the picture finds it on the other
	// board.
	await page.waitForSelector('[data-node-id="boat"] img')
	// It is there now: the next one is a copy, whichever board that is for.
	await call(page, 'canvas.setActive', { projectId: 'default-project' })
	await page.waitForSelector('[data-node-id="boat"]', { hidden: true })
	await pressCtrl(page, 'v')
	// A second paste has to give the node a new id, because "boat" already exists on the other
	// board.
	await page.waitForSelector('[data-node-id]:not([data-node-id="boat"])')
	const { projects } = await call<{ projects: { id: string }[] }>(page, 'canvas.manifest.get')
	await call(page, 'canvas.setActive', { projectId: projects.at(-1)!.id })
	await page.locator('[data-node-id="boat"]').click()
	await page.waitForSelector('.prompt-bar textarea')
	await page.keyboard.press('Enter')

	await page.waitForSelector('.prompt-bar textarea:focus')
	await pressCtrl(page, 'ac')
	// The focus has to leave the text field before the paste, or the text would go back into the
	// field and make no node.
	await page.keyboard.press('Escape')
	await page.keyboard.press('Escape')
	await pressCtrl(page, 'v')
	await page.waitForSelector('[data-node-id]:not([data-node-id="boat"])::-p-text(a red boat)')
})
