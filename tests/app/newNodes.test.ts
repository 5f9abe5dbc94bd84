/*
 * Drives the canvas by keyboard and mouse to pin down where the typing goes, when new nodes get
 * wired, and when the prompt bar shows. Each test seeds its own user data and opens a fresh
 * canvas. The helpers on top read the page itself; wherever the app reacts later, the tests wait
 * for the focus, a count or a view at rest before the next key, because a key sent too early would
 * land elsewhere.
 */
import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import type { Board } from '../../packages/shared'
import { call, press, sees, viewRests } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas, processesOf } from './startApp'

const FIELD = '.prompt-bar textarea'
/**
 * The selector is handed over as an argument because the function runs in the page, where the
 * constants of the test don't exist.
 */
const isWriting = (page: Page) => page.waitForFunction((field) => document.activeElement?.matches(field), {}, FIELD)
const written = (page: Page) => page.$eval(FIELD, (field) => (field as HTMLTextAreaElement).value)
const count = (page: Page, selector: string) => page.$$eval(selector, (found) => found.length)
const NODES = '[data-node-id]'
const EDGES = '[data-edge-id]'

test('what is typed after a node was added or clicked is its prompt; chains grow only where somebody wants them', async () => {
	const userData = newUserData()
	settleUser(userData)
	const { page } = await openCanvas(userData)
	const add = async (kind: string) => {
		// Leaves the field of the node before. Otherwise the "n" would become a letter in its
		// prompt and open no menu.
		await page.keyboard.press('Escape')
		await page.keyboard.press('n')
		await press(page, kind, 'menuitem')
		await isWriting(page)
	}
	await add('图片')
	await add('图片')
	// Two pictures in a row stay apart: the second is not wired to the first.
	expect([await count(page, NODES), await count(page, EDGES)]).toEqual([2, 0])

	// If there is nothing to mention yet, "@" lets the user pick a node on the canvas.
	await page.keyboard.type('@')
	await sees(page, 'Esc')
	await page.keyboard.press('Escape')
	// Escape ends the picking but leaves the "@" in the text, so one Backspace has to empty the
	// field without touching a node.
	await page.keyboard.press('Backspace')
	expect([await written(page), await count(page, NODES)]).toEqual(['', 2])
	await page.keyboard.type('cat on a roof')
	expect(await written(page)).toBe('cat on a roof')
	for (const _letter of 'cat on a roof') await page.keyboard.press('Backspace')
	// One Backspace more than there are letters. In the empty field it must not delete the node.
	await page.keyboard.press('Backspace')
	expect(await count(page, NODES)).toBe(2)
	await add('视频')
	// A film that is added after a picture is wired to something at once, unlike the second
	// picture above.
	expect([await count(page, NODES), await count(page, EDGES)]).toEqual([3, 1])

	// Unlike Backspace, Delete in the empty field does remove the node, so two are left.
	await page.keyboard.press('Delete')
	// Shows the whole board again, because the view has moved to the film.
	await page.keyboard.down('Shift')
	await page.keyboard.press('Digit1')
	await page.keyboard.up('Shift')
	await page.waitForFunction((nodes) => document.querySelectorAll(nodes).length === 2, {}, NODES)
	// Matches a node that has another before it, which with two nodes is the second one.
	await page.locator(`${NODES} ~ ${NODES}`).click()
	await isWriting(page)
	// While the field has the focus, Space is a letter. After Escape the same key closes the
	// prompt bar.
	await page.keyboard.press('Space')
	expect(await written(page)).toBe(' ')
	await page.keyboard.press('Escape')
	await page.keyboard.press('Space')
	await page.waitForSelector(FIELD, { hidden: true })

	await page.keyboard.press('n')
	await press(page, '资料库', 'menuitem')
	await sees(page, '资料库 · 0 项')

	await page.keyboard.press('n')
	await press(page, '分镜板', 'menuitem')
	await press(page, '① 解析', 'tab')
	await page.keyboard.press('n')
	await press(page, '拼接', 'menuitem')
	await sees(page, '连成影片')
	// The wires are counted in the board, because the view has moved and some of them are out of sight.
	const wires = async () => (await call<Board>(page, 'canvas.load', {})).edges.length
	// Asks repeatedly, as the stored board may lag behind the page.
	await vi.waitFor(async () => expect(await wires()).toBe(2), 15_000)
})

test.each([
	['视频', FIELD],
	['分镜板', '[aria-label="剧本"]'],
])('on an empty canvas one press on %s leads to where it is written', async (kind, field) => {
	const userData = newUserData()
	settleUser(userData)
	const { page } = await openCanvas(userData)
	await press(page, kind)
	// The focus must come from the single press, with no click into the field.
	await page.waitForSelector(`${field}:focus`)
	await page.keyboard.type('Rain')
	expect(await page.$eval(field, (element) => (element as HTMLTextAreaElement).value)).toBe('Rain')
	// The later key wins, so height is that of the window and not of the node. The checks below
	// need it for the lower edge.
	const { top, bottom, height } = await page.$eval(NODES, (node) => ({
		...node.getBoundingClientRect().toJSON(),
		height: innerHeight,
	}))
	expect(top).toBeGreaterThan(0)
	expect(bottom).toBeLessThan(height)
})

test('a copy takes other words at once, and until then the next copy or undo', async () => {
	const userData = newUserData()
	settleUser(userData, {
		nodes: [{ id: 'a', type: 'image', label: 'A', x: 0, y: 0, width: 240, height: 240, data: { prompt: 'a cat' } }],
		edges: [],
	})
	const { page } = await openCanvas(userData)
	const pressCtrl = async (key: 'd' | 'z', nodesThen: number) => {
		await page.keyboard.down('Control')
		await page.keyboard.press(key)
		await page.keyboard.up('Control')
		await vi.waitFor(async () => expect(await count(page, NODES)).toBe(nodesThen), 15_000)
	}
	await page.locator('[data-node-id="a"]').click()
	await page.waitForSelector(FIELD)
	await pressCtrl('d', 2)
	await isWriting(page)
	// Pressed inside the field of the new copy. As nothing has been typed there yet, the shortcut
	// still copies the node.
	await pressCtrl('d', 3)
	await isWriting(page)
	await page.keyboard.type(', late light!')
	await page.keyboard.press('Backspace')
	// The words are added behind the copied prompt, and Backspace takes away just the "!".
	expect(await written(page)).toBe('a cat, late light')
	// After typing, undo belongs to the text, so all three nodes stay. Once Escape has left the
	// field, the same keys take back a copy.
	await pressCtrl('z', 3)
	await page.keyboard.press('Escape')
	await pressCtrl('z', 2)
})

test('a prompt that is being written outlives the end of the computer', async () => {
	const userData = newUserData()
	settleUser(userData, {
		nodes: [{ id: 'a', type: 'image', label: 'A', x: 0, y: 0, width: 180, height: 320, data: {} }],
		edges: [],
	})
	const open = async () => {
		const { app, page } = await openCanvas(userData)
		await page.locator('[data-node-id="a"]').click()
		await isWriting(page)
		return { app, page }
	}
	const { app, page } = await open()
	await page.keyboard.type('a lighthouse in the fog')
	// The kill must not come before the draft is on the disk, as that file is what should outlive
	// it.
	await vi.waitFor(
		() => expect(readFileSync(join(userData, 'prompt-drafts.json'), 'utf8')).toContain('in the fog'),
		5000,
	)
	// The browser loses what it hasn't written to the disk yet.
	app.process.kill('SIGKILL')
	// Waits for the child processes too, since one still running could write into the folder that
	// is deleted next.
	await vi.waitFor(() => expect(processesOf(userData)).toEqual([]), 15_000)
	// Deletes the browser's own storage, so the text can't come back from there.
	rmSync(join(userData, 'browser/Default/Local Storage'), { recursive: true, force: true })

	const later = await open()
	expect(await written(later.page)).toBe('a lighthouse in the fog')
})

test('the prompt bar of a node that is out of sight is only seen while it is written in; Enter shows both', async () => {
	const userData = newUserData()
	const node = { id: 'a', type: 'image', label: 'A', x: 0, y: 0, width: 180, height: 320, data: {} }
	settleUser(userData, { nodes: [node], edges: [] })
	const { page } = await openCanvas(userData)
	// Plain visibility would count a bar that is fully transparent as seen, hence the check of the
	// opacity.
	const isSeen = () => page.$eval(FIELD, (field) => field.checkVisibility({ opacityProperty: true }))
	await page.locator(NODES).click()
	await isWriting(page)
	// A view that is still gliding towards the node could undo part of the pulls below.
	await viewRests(page)
	await page.keyboard.type('a lighthouse')
	// Each pull moves the view by 800 pixels. Two make 1600, as a single one is limited by the
	// width of the window.
	for (const _half of [1, 2]) {
		await page.mouse.move(900, 60)
		await page.mouse.down({ button: 'middle' })
		await page.mouse.move(100, 60, { steps: 5 })
		await page.mouse.up({ button: 'middle' })
	}
	expect(await isSeen()).toBe(true)
	await page.keyboard.press('Escape')
	// Tried repeatedly, because the bar may take a moment to fade.
	await vi.waitFor(async () => expect(await isSeen()).toBe(false))
	await page.keyboard.press('Enter')
	await isWriting(page)
	await viewRests(page)
	expect([await isSeen(), await written(page)]).toEqual([true, 'a lighthouse'])
	// Enter has brought the node back into the window, from beyond its left edge.
	expect(await page.$eval(NODES, (node) => node.getBoundingClientRect().left)).toBeGreaterThan(0)
})

test('nodes that are laid out at the lower edge of the window are never behind a bar', async () => {
	const userData = newUserData()
	// The nodes are 180 wide and start 200 apart, so a gap of 20 keeps each one free to be
	// grabbed.
	const places = [0, 1, 2, 3, 4].map((index) => ({ x: index * 200, y: 0 }))
	settleUser(userData, {
		nodes: places.map((place, index) => {
			return { id: `n${index}`, type: 'image', label: `N${index}`, ...place, width: 180, height: 320, data: {} }
		}),
		edges: [],
	})
	const { page } = await openCanvas(userData)
	const middleOf = (id: string) =>
		page.$eval(`[data-node-id="${id}"]`, (node) => {
			const { x, y, width, height } = node.getBoundingClientRect()
			return { x: x + width / 2, y: y + height / 2 }
		})
	// Leaves 170 pixels below the middle of a node, the zone where a bar could cover it.
	const lower = (await page.evaluate(() => innerHeight)) - 170
	// The first round drags all nodes down and the second back up to 200. A node behind a bar
	// could not be grabbed in the second round, and its wait would fail.
	for (const way of [lower, 200]) {
		for (const index of places.keys()) {
			const from = await middleOf(`n${index}`)
			await page.mouse.move(from.x, from.y)
			await page.mouse.down()
			await page.mouse.move(from.x, way, { steps: 5 })
			await page.mouse.up()
			// Measured afresh with a tolerance of 2 pixels, since the node may reach its place a
			// little after the mouse is released.
			await vi.waitFor(async () => expect(Math.abs((await middleOf(`n${index}`)).y - way)).toBeLessThan(2))
		}
	}
	// Dragging must not open the prompt bar. Enter then opens it, so a dragged node can still be
	// written in.
	expect(await count(page, FIELD)).toBe(0)
	await page.keyboard.press('Enter')
	await isWriting(page)
})
