/*
 * Takes macros through the app: first one made from a group and inserted twice on another canvas,
 * then those the app brings along, each inserted into its own project and worked through node by
 * node. The state of the canvas is read with `canvas.load`, and the tests wait until it shows the
 * result of one step before they take the next. A local vendor answers the orders, so nodes can be
 * filled with real results.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type Board, type CanvasNode, DEFAULT_LAYERS } from '#shared'
import { makeClip } from '../clips'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { minimaxAudio } from './vendors/minimaxAudio'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { readScene } from './vendors/sceneReader'
import { startVendor } from './vendors/startVendor'

/**
 * `more` comes last and so overrides the defaults, as the group's size does.
 */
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
	const { app, page } = await openCanvas(userData)
	await page.locator('[data-group-label]').click()
	await press(page, '存为宏')
	await press(page, '保存到模板库')
	await page.waitForSelector('[role=dialog]', { hidden: true })

	await call(page, 'canvas.canvas.create', { projectId: 'default-project', name: 'Second' })
	await page.waitForSelector('[data-node-id="Scene"]', { hidden: true })
	const saved = () => call<Board>(page, 'canvas.load', {})
	// The new canvas starts empty and each insertion adds the group with its two children, so
	// there are 3 and then 6 nodes.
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
	// The second copy has to lie fully below the first, so that neither covers the other.
	expect(second!.y).toBeGreaterThan(first!.y + first!.height)
	expect(edges).toHaveLength(2)
	// The centres of the second group and the window may differ by less than 2 pixels each way.
	// While the element isn't there, the sums are NaN, the comparisons false, and the wait goes
	// on.
	await page.waitForFunction(
		(id) => {
			const { x, y, width, height } = document.querySelector(`[data-node-id="${id}"]`)?.getBoundingClientRect() ?? {}
			return Math.abs(x! + width! / 2 - innerWidth / 2) < 2 && Math.abs(y! + height! / 2 - innerHeight / 2) < 2
		},
		{},
		second!.id,
	)

	await page.keyboard.press('Escape')
	// One undo takes back a whole insertion: 6 nodes become 3, then 0.
	for (const left of [3, 0]) {
		await press(page, '撤销 (Ctrl+Z)')
		await vi.waitFor(async () => expect((await saved()).nodes).toHaveLength(left), { timeout: 15_000 })
	}
}, 120_000)

const MACROS = ['AI 短视频全流程', '赛博朋克概念设计（世界观）', '多音色有声书', '智能体决策与 RAG 推理']
/** The buttons of nodes that aren't generated with the prompt bar. */
const BUTTONS: Record<string, string> = { script: '智能解析', gen_music: '生成音乐', video_composite: '连成影片' }

test('each macro that comes with the app makes something in every node that can, without a word typed', async () => {
	const apiKey = 'key-1'
	const userData = newUserData()
	settleUser(userData)
	const video = readFileSync(makeClip(join(userData, 'clip.mp4'), { size: '180x320', fps: 24, seconds: 2 }))
	// A request with a `Scene: ` line gets what `readScene` makes of it; any other gets “Written”,
	// the text that the check of each node looks for.
	const reply = (said: string) => (said.includes('\nScene: ') ? readScene(said) : 'Written')
	const vendor = await startVendor(
		...[minimaxImages({ apiKey }), minimaxVideo({ apiKey, video }), minimaxAudio({ apiKey })],
		chatCompletions({ apiKey, reply }),
	)
	onTestFinished(vendor.close)
	const { app, page } = await openCanvas(userData)
	await page.setViewport({ width: 1900, height: 1000 })
	const server = { apiKey, apiHost: `${vendor.url}/v1` }
	await call(page, 'providers.upsert', { ...server, id: 'mm', type: 'minimax', isDefault: true })
	await call(page, 'providers.upsert', {
		...server,
		id: 't',
		type: 'custom',
		models: [{ modelId: 'm', caps: ['Text'] }],
	})
	// Text goes to `t` by this route; `mm` is the default provider.
	await call(page, 'routes.set', { task: 'text', providerId: 't', modelId: 'm' })

	for (const name of MACROS) {
		// Each macro gets a project of its own, because a project only has one storyboard.
		await call(page, 'canvas.project.create', { name })
		await sees(page, name)
		await press(page, '宏模板')
		const library = await app.page('macrolibrary')
		// Finds the insert button inside the list item whose heading is the macro's name, as the
		// same button can stand in other items.
		await library.locator(`::-p-xpath(//li[.//h2[.="${name}"]]//button[.="插入到画布"])`).click()
		const board = () => call<Board>(page, 'canvas.load', {})
		await vi.waitFor(async () => expect((await board()).nodes).not.toEqual([]), { timeout: 15_000 })
		await press(page, '适应视图 (Shift+1)')
		for (const inserted of (await board()).nodes.filter(({ type }) => type !== 'asset_library')) {
			await make(page, inserted)
			await vi.waitFor(
				async () => {
					const { nodes, edges } = await board()
					const { data = {} } = nodes.find(({ id }) => id === inserted.id)!
					// Nodes keep their results under different keys, and the first one that is set
					// will do.
					const isMade = data.imageUrl ?? data.videoUrl ?? data.audioUrl ?? data.assetUrl ?? data.scriptId
					// A `video_composite` also counts as done once an edge leads from it to
					// another node.
					const isBeside = edges.some(({ sourceId }) => sourceId === inserted.id && inserted.type === 'video_composite')
					// The message carries the node's own error, so a timeout tells which node of
					// which macro has no result, and why.
					expect(
						isMade || isBeside || data.text === 'Written',
						`${inserted.label} in ${name}: ${data.error}`,
					).toBeTruthy()
				},
				{ timeout: 30_000 },
			)
		}
	}
}, 240_000)

async function make(page: Page, { id, type, width, height, data }: CanvasNode): Promise<void> {
	const element = `[data-node-id="${id}"]`
	const button = BUTTONS[type]
	// These nodes have a button of their own, so the steps for the prompt bar are left out.
	if (button) return press(page, button)
	await page.keyboard.press('Escape')
	expect(await page.$eval(element, (node) => node.textContent)).toContain(data?.prompt)
	await page.locator(element).click()
	await page.waitForSelector('.prompt-bar textarea')
	// `offsetWidth` and `offsetHeight` leave out CSS transforms, so they give the size in the
	// layout, which must equal the stored one. A node stretched by its content would differ.
	const size = await page.$eval(element, (node) => [
		(node as HTMLElement).offsetWidth,
		(node as HTMLElement).offsetHeight,
	])
	expect(size).toEqual([width, height])
	await press(page, '发送')
}
