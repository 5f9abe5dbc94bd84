/*
 * Builds a small film plan with mouse and keyboard and checks it against the board file in the
 * user data. Three nodes are added, wired and partly grouped, then undone and redone. The app is
 * left on another canvas and quit, and the second run must show the same plan.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import type { Board } from '../../packages/shared'
import { press, sees } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'

async function boxes(page: Page) {
	// The boxes come in document order, which the test takes as text, image and video.
	const nodes = await page.$$('[data-node-id]')
	return Promise.all(nodes.map(async (node) => (await node.boundingBox())!))
}

async function drag(page: Page, from: [x: number, y: number], to: [x: number, y: number]): Promise<void> {
	await page.mouse.move(...from)
	await page.mouse.down()
	// Moves in between make this a real drag and not one jump.
	await page.mouse.move(...to, { steps: 6 })
	await page.mouse.up()
}

async function pressControl(page: Page, key: 'g' | 'y' | 'z', times = 1): Promise<void> {
	await page.keyboard.down('Control')
	for (let time = 0; time < times; time++) await page.keyboard.press(key)
	await page.keyboard.up('Control')
}

test('a film plan is laid out by mouse, undone, redone, left for another canvas and found after a restart', async () => {
	const userData = newUserData()
	settleUser(userData)
	// Reads the file anew at each call, so waitFor can repeat it until the app has saved.
	const saved = (): Board => JSON.parse(readFileSync(join(userData, 'canvas-default-canvas.json'), 'utf8'))
	const savedTypes = () => saved().nodes.map((node) => node.type)

	const { app, page } = await openCanvas(userData)
	for (const [x, name] of [
		[120, '文本'],
		[520, '图片'],
		[800, '视频'],
	] as const) {
		await page.mouse.click(x, 140, { button: 'right' })
		await press(page, name, 'menuitem')
		await page.mouse.click(60, 850) // Selects nothing, so that the next node gets no wire.
	}
	const [text, image, video] = await boxes(page)
	// A wire leaves at the middle of the right edge and enters at the middle of the left one.
	const outOf = (box = text!): [number, number] => [box.x + box.width, box.y + box.height / 2]
	const into = (box = image!): [number, number] => [box.x, box.y + box.height / 2]
	await drag(page, outOf(text), into(image))
	await drag(page, outOf(text), into(video))
	// Repeats the first wire, which must be refused, so two edges remain.
	await drag(page, outOf(text), into(image))
	await sees(page, '这两个节点之间已有相同的连线')

	await page.keyboard.down('Shift')
	// The frame begins to the right of the text node, so only the picture and the video are
	// selected and get the group as their parent.
	await drag(page, [480, 110], [1050, 520])
	await page.keyboard.up('Shift')
	await pressControl(page, 'g')
	const plan = ['prompt', 'image', 'video', 'group']
	await vi.waitFor(() => expect(savedTypes()).toEqual(plan), 15_000)
	const { nodes, edges } = saved()
	expect(nodes.map((node) => node.parentId)).toEqual([undefined, nodes[3]?.id, nodes[3]?.id, undefined])
	expect(edges).toHaveLength(2)

	// Three nodes, two wires and one group make six steps, so six undos must empty the board.
	await pressControl(page, 'z', 6)
	await vi.waitFor(() => expect(savedTypes()).toEqual([]), 15_000)
	await pressControl(page, 'y', 6)
	await vi.waitFor(() => expect(saved()).toMatchObject({ nodes, edges }), 15_000)

	await page.locator('[data-tooltip="切换项目 / 画布"]').click()
	await press(page, '新建画布')
	// The plan must have left the screen before the app quits, so that the next run has to open
	// its canvas again.
	await page.waitForFunction(() => !document.querySelector('[data-node-id]'))
	await app.quit()

	const again = await startApp({ userData, env: SETTLED_ENV })
	const restarted = await again.page()
	await restarted.locator('[data-tooltip="切换项目 / 画布"]').click()
	await press(restarted, '画布')
	// Three nodes and their group make four boxes.
	await vi.waitFor(async () => expect(await boxes(restarted)).toHaveLength(4), 15_000)
	expect(saved()).toMatchObject({ nodes, edges })
})
