/*
 * Drives the running app from outside, first with the keyboard alone and then by what the
 * accessibility tree and the live region tell. Both tests start an image vendor, save `board` for
 * a fresh user, open the canvas and register the vendor as provider, in that order, since the
 * vendor's URL is known only once it runs. Results are read from the focus, from what is announced
 * and from the board that `canvas.load` returns. The steps build on each other: a later search or
 * key press relies on the focus, the edges and the nodes that earlier ones left.
 */
import type { KeyInput, Page, SerializedAXNode } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type Board, DEFAULT_LAYERS } from '../../packages/shared'
import { installAgent } from './agents/installAgent'
import { call, orderFor, press, sees } from './pageSteps'
import { OPEN_CANVAS, settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { falImages } from './vendors/falImages'
import { startVendor } from './vendors/startVendor'

const FIELD = '.prompt-bar textarea'
/**
 * The id serves as label too, so a test can look for `fox` as well as for `Red fox`. `data` is
 * spread last and may replace the square aspect ratio.
 */
const node = (id: string, type: string, name: string, [x, y]: [number, number], data: object = {}) => {
	return { id, type, name, label: id, x, y, width: 240, height: 240, data: { aspectRatio: '1:1', ...data } }
}
/**
 * `lost` starts out as failed, which gives both tests something to retry. `Sketch` is a copy of
 * the first default layer under its own id and stands last, so that moving it up can be seen.
 */
const board = {
	nodes: [
		node('fox', 'image', 'Red fox', [0, 0]),
		node('film', 'video', 'Forest', [300, 0]),
		node('lost', 'image', 'Lost cat', [0, 300], { prompt: 'A cat', status: 'failed', error: 'Timed out after 20 min' }),
	],
	edges: [],
	layers: [...DEFAULT_LAYERS, { ...DEFAULT_LAYERS[0], id: 'sketch', name: 'Sketch' }],
}

/** The name of the element with the focus. Empty if the focus isn't visible. */
const focused = (page: Page) =>
	page.evaluate(() => {
		// An element counts as in sight if some part of it overlaps the window. One that merely
		// touches the border from outside doesn't count, and gives an empty string like a focus
		// without a visible ring.
		const element = document.activeElement
		if (!element?.matches(':focus-visible')) return ''
		const { left, top, right, bottom } = element.getBoundingClientRect()
		const isInSight = right > 0 && bottom > 0 && left < innerWidth && top < innerHeight
		return isInSight ? element.ariaLabel || element.textContent || element.querySelector('img')?.alt : ''
	})

test('without a mouse people make pictures, choose one, lend it to a film and take it back, retry, and name a layer', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(falImages({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, board)
	const { app, page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'f', type: 'fal', apiKey, apiHost: vendor.url, isDefault: true })

	// Takes the place of the imported `press` within this test. It sends the keys one after the
	// other to the main page, so the order of the arguments matters.
	const press = async (...keys: KeyInput[]) => {
		for (const key of keys) await page.keyboard.press(key)
	}
	// Polls, because the focus may arrive some time after the key press that moves it.
	const isOn = (name: string, window = page) =>
		vi.waitFor(async () => expect(await focused(window)).toContain(name), 15_000)
	// Presses Tab before it looks, so an element that already has the focus isn't found at once.
	// Each stop on the way must be visibly focused and in sight, which checks the whole path and
	// not just its end. While the caller holds Shift, the same loop walks backwards.
	const tabTo = async (name: string, window = page) => {
		for (let tabs = 0; tabs < 12; tabs++) {
			await window.keyboard.press('Tab')
			const now = await focused(window)
			expect(now).toBeTruthy()
			if (now?.includes(name)) return
		}
		throw new Error(`"${name}" is too far away`)
	}
	// Waits for the focus in the search field before typing. Otherwise the letters could reach the
	// canvas, where single letters such as `c`, `v` and `l` are commands in this test.
	const find = async (name: string) => {
		await page.keyboard.down('Control')
		await press('f')
		await page.keyboard.up('Control')
		await page.waitForSelector('#root [role=combobox]:focus')
		await page.keyboard.type(name)
		await press('Enter')
	}
	const write = async () => {
		await press('Enter')
		await page.waitForSelector(`${FIELD}:focus`)
	}
	const saved = () => call<Board>(page, 'canvas.load', {})
	// Wrapping and flattening gives a list whether `assetUrls` is a list or missing. A missing one
	// becomes `[undefined]`, of length 1, so the wait for four pictures goes on. This reads the
	// first node, which is `fox` until the end of the test.
	const pictures = async () => [(await saved()).nodes[0]?.data?.assetUrls].flat()
	const wires = async () => (await saved()).edges.map(({ sourceId, targetId }) => [sourceId, targetId])

	await find('fox')
	await isOn('Red fox')
	await write()
	await page.keyboard.type('A fox in the snow')
	await tabTo('1:1')
	await press('Enter')
	await tabTo('4张')
	await press('Enter', 'Escape')
	await page.waitForSelector(`${FIELD}:focus`)
	await press('Enter')
	await isOn('Red fox')
	await vi.waitFor(async () => expect(await pictures()).toHaveLength(4), 15_000)
	// Remembers the order before a choice is made: picking `fox 3` must bring `made[2]` to the
	// front.
	const made = await pictures()
	await tabTo('4张')
	await press('Enter')
	await tabTo('fox 3')
	await press('Enter')
	await isOn('Red fox')
	await vi.waitFor(async () => expect((await pictures())[0]).toBe(made[2]), 15_000)

	await find('Forest')
	await isOn('Forest')
	await write()
	// With Shift held, `tabTo` goes backwards from the prompt field to the button.
	await page.keyboard.down('Shift')
	await tabTo('引用')
	await page.keyboard.up('Shift')
	await press('Enter')
	// While references are being picked for `film`, finding a node connects it instead of going to
	// it: the found node becomes the source and `film` the target. The mode lasts until Escape, as
	// the focus on `连接中` shows.
	await find('fox')
	await isOn('连接中')
	await vi.waitFor(async () => expect(await wires()).toEqual([['fox', 'film']]), 15_000)
	await press('Escape')
	await tabTo('Image1')
	// The second press has nothing left to delete.
	await press('Delete', 'Delete')
	await isOn('引用')
	await vi.waitFor(async () => expect(await wires()).toEqual([]), 15_000)

	// Here the edge runs the other way than above: from `film`, where the focus was, to the node
	// that is found. After `v` the same search puts the focus on the node itself.
	await press('c')
	await find('Lost')
	await isOn('引用')
	await vi.waitFor(async () => expect(await wires()).toEqual([['film', 'lost']]), 15_000)
	await press('v')

	await find('Lost')
	await isOn('Lost cat')
	await tabTo('重试')
	await press('Enter')
	await isOn('Lost cat')
	await page.waitForSelector('[data-node-id=lost] img')

	await press('l')
	// The layers have a page of their own with its own keyboard, which is why `isOn` and `tabTo`
	// take a window.
	const layers = await app.page('layers')
	await layers.waitForSelector('[data-entry-id]')
	await tabTo('Sketch', layers)
	await layers.keyboard.press('F2')
	await layers.waitForSelector('[data-entry-id] input:focus')
	await layers.keyboard.type('Draft')
	await layers.keyboard.press('Enter')
	await isOn('Draft', layers)
	await layers.keyboard.down('Alt')
	await layers.keyboard.press('ArrowUp')
	await layers.keyboard.up('Alt')
	await vi.waitFor(async () => expect((await saved()).layers[0]?.name).toBe('Draft'), 15_000)
	await isOn('Draft', layers)
	await tabTo('删除图层', layers)
	await layers.keyboard.press('Enter')
	await isOn('核心视听节点', layers)
	const nodes = async () => (await saved()).nodes.map(({ id }) => id)
	// Neither the removed layer nor the doubled Delete above has taken a node along.
	expect(await nodes()).toEqual(['fox', 'film', 'lost'])

	// Delete removes the node that was found last, not the one that was selected before.
	await find('Forest')
	await isOn('Forest')
	await page.keyboard.down('Shift')
	await tabTo('Red fox')
	await page.keyboard.up('Shift')
	// Enter on a name reached with Tab edits that name, whereas after a search Enter leads to the
	// prompt field.
	await press('Enter')
	await page.keyboard.type('Wolf')
	await press('Enter')
	await isOn('Wolf')
	await press('Delete')
	await vi.waitFor(async () => expect(await nodes()).toEqual(['film', 'lost']), 15_000)
}, 120_000)

test('by ear one knows the nodes and their states, what comes of an order, and what the agent says and asks', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(falImages({ apiKey }))
	onTestFinished(vendor.close)
	const agent = installAgent()
	const userData = newUserData()
	settleUser(userData, board)
	const { page } = await openCanvas(userData, { PATH: agent.path, SHELL: '' })
	await call(page, 'providers.upsert', { id: 'f', type: 'fal', apiKey, apiHost: vendor.url, isDefault: true })
	await call(page, 'agent.setSettings', { defaultCliId: 'claude' })

	// Walks the tree depth first, parents before children. `interestingOnly: false` keeps the
	// nodes that Puppeteer would otherwise prune from the snapshot.
	const namesOf = async (role: string) => {
		const names: (string | undefined)[] = []
		const collect = (node: SerializedAXNode | null) => {
			if (node?.role === role) names.push(node.name)
			for (const child of node?.children ?? []) collect(child)
		}
		collect(await page.accessibility.snapshot({ interestingOnly: false }))
		return names
	}
	await vi.waitFor(async () =>
		expect(await namesOf('group')).toEqual(['Red fox, 图片, 空', 'Forest, 视频, 空', 'Lost cat, 图片, 生成失败']),
	)

	/** Collects the texts that a screen reader reads out from now on. */
	const listen = async () => {
		// The array stays in the page and goes on growing; `jsonValue` fetches its present content
		// at each poll. One callback can cover several changes, so two messages may arrive as one
		// entry or as two, which is why the patterns accept `;` as well as a line break. A reload
		// ends the page that holds the array, and `listen` must then be called again.
		const heard = await page.evaluateHandle(() => {
			const heard: string[] = []
			const region = document.querySelector('[aria-live].sr-only')!
			new MutationObserver(() => heard.push(region.textContent)).observe(region, { childList: true })
			return heard
		})
		return async (news: RegExp) =>
			await vi.waitFor(async () => expect((await heard.jsonValue()).join('\n')).toMatch(news), 15_000)
	}
	const openAgent = () => press(page, 'AI 代理对话 (ACP)')
	const tell = async (text: string) => {
		await page.locator('[data-side-panel] textarea').click()
		await page.keyboard.type(text)
		await page.keyboard.press('Enter')
	}
	// Must come before the order, or its first announcement could be missed. The patterns have no
	// `m` flag, so `^` and `$` stand for the start and end of everything heard, and an unexpected
	// message in between fails the test.
	const hears = await listen()
	await orderFor(page, 'fox', 'A fox')
	await hears(/^Red fox：生成中…[;\n] ?Red fox：1 张图片$/)
	await openAgent()
	await tell('say Good morning')
	await hears(/图片\n代理：Good morning$/)
	await tell('ask edit notes.txt')
	await hears(/morning\n代理请求允许：edit notes.txt$/)
	await press(page, 'Reject')
	await hears(/notes.txt\n代理：answer: no$/)
	const node = { type: 'image', label: 'Wolf', data: { prompt: 'A wolf' } }
	const plan = { summary: 'One more', ops: [{ op: 'add_node', tempId: 'wolf', node }] }
	await tell(`call propose_canvas_ops ${JSON.stringify(plan)}`)
	await hears(/允许：生成：1 张图片？≈ \$0\.009 — One more$/)
	// Refuses by keyboard; the focus must then return to the message field instead of being lost
	// with the button.
	await page.focus('::-p-aria([name="拒绝"][role="button"])')
	await page.keyboard.press('Enter')
	await page.waitForSelector('[data-side-panel] textarea:focus')

	await page.reload()
	await page.waitForSelector(OPEN_CANVAS)
	await openAgent()
	await sees(page, 'Good morning')
	const hearsLater = await listen()
	// The same provider id now carries a key other than the one the vendor was started with, so
	// the retry has to fail and say so.
	await call(page, 'providers.upsert', { id: 'f', type: 'fal', apiKey: 'wrong', apiHost: vendor.url, isDefault: true })
	await page.locator('[data-node-id=lost] ::-p-text(重试)').click()
	// The order may be refused before the app has announced its start.
	await hearsLater(/^(Lost cat：生成中…[;\n] ?)?Lost cat：.*API Key/)
})
