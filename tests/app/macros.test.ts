import { expect, test, vi } from 'vitest'
import { type Board, DEFAULT_LAYERS } from '#shared'
import { call, press } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'

const node = (id: string, type: string, x: number, more = {}) => {
	return { id, type, label: id, x, y: 40, width: 200, height: 100, layerId: 'layer-main', data: {}, ...more }
}
const board = {
	nodes: [
		node('Scene', 'group', 0, { width: 480, height: 200 }),
		node('Script', 'prompt', 20, { parentId: 'Scene' }),
		node('Take', 'image', 260, { parentId: 'Scene' }),
	],
	edges: [{ id: 'e', sourceId: 'Script', targetId: 'Take', label: '', color: '', animated: true, style: 'curved' }],
	layers: [...DEFAULT_LAYERS],
}

test('a group that is kept as a macro comes back on another canvas as often as people like, each time in view', async () => {
	const userData = newUserData()
	settleUser(userData, board)
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	await page.locator('[data-group-label]').click()
	await press(page, '存为宏')
	await press(page, '保存到模板库')
	await page.waitForSelector('[role=dialog]', { hidden: true })

	await call(page, 'canvas.canvas.create', { projectId: 'default-project', name: 'Second' })
	await page.waitForSelector('[data-node-id="Scene"]', { hidden: true })
	const saved = () => call<Board>(page, 'canvas.load', {})
	for (const count of [3, 6]) {
		await press(page, '宏模板')
		const library = await app.page('macrolibrary')
		await press(library, '自定义')
		await press(library, '插入到画布')
		await vi.waitFor(async () => expect((await saved()).nodes).toHaveLength(count), { timeout: 15_000 })
		await vi.waitFor(() => expect(library.isClosed()).toBe(true), { timeout: 15_000 })
	}
	const { nodes, edges } = await saved()
	const [first, second] = nodes.filter(({ type }) => type === 'group')
	expect(second!.y).toBeGreaterThan(first!.y + first!.height)
	expect(edges).toHaveLength(2)
	await page.waitForFunction(
		(id) => {
			const { x, y, width, height } = document.querySelector(`[data-node-id="${id}"]`)?.getBoundingClientRect() ?? {}
			return Math.abs(x! + width! / 2 - innerWidth / 2) < 2 && Math.abs(y! + height! / 2 - innerHeight / 2) < 2
		},
		{},
		second!.id,
	)

	await page.keyboard.press('Escape')
	for (const left of [3, 0]) {
		await press(page, '撤销 (Ctrl+Z)')
		await vi.waitFor(async () => expect((await saved()).nodes).toHaveLength(left), { timeout: 15_000 })
	}
}, 120_000)
