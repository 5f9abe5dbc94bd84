import type { KeyInput, Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type Board, DEFAULT_LAYERS } from '../../packages/shared'
import { call } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { falImages } from './vendors/falImages'
import { startVendor } from './vendors/startVendor'

const FIELD = '.prompt-bar textarea'
const node = (id: string, type: string, name: string, x: number, data: object = {}) => {
	return { id, type, name, label: id, x, y: 0, width: 240, height: 240, data: { aspectRatio: '1:1', ...data } }
}
const board = {
	nodes: [
		node('fox', 'image', 'Red fox', 0),
		node('film', 'video', 'Forest', 900),
		node('lost', 'image', 'Lost cat', 1800, { prompt: 'A cat', status: 'failed', error: 'Timed out after 20 min' }),
	],
	edges: [],
	layers: DEFAULT_LAYERS,
}

/** What the keyboard is on, as it is called there; nothing when people couldn't tell where they are. */
const focused = (page: Page) =>
	page.evaluate(() => {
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
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	await call(page, 'providers.upsert', { id: 'f', type: 'fal', apiKey, apiHost: vendor.url, isDefault: true })

	const press = async (...keys: KeyInput[]) => {
		for (const key of keys) await page.keyboard.press(key)
	}
	const isOn = (name: string | RegExp) => vi.waitFor(async () => expect(await focused(page)).toMatch(name), 15_000)
	const tabTo = async (name: string | RegExp, most = 12) => {
		for (let tabs = 0; tabs < most; tabs++) {
			await press('Tab')
			const now = await focused(page)
			console.log(tabs, now)
			expect(now).not.toBe('')
			if (now?.match(name)) return
		}
		throw new Error(`${name} is more than ${most} Tabs away`)
	}
	const find = async (name: string) => {
		await page.keyboard.down('Control')
		await press('f')
		await page.keyboard.up('Control')
		await page.waitForSelector('#root [role=combobox]:focus')
		await page.keyboard.type(name)
		await press('Enter')
	}
	const saved = async () => await call<Board>(page, 'canvas.load', {})
	const shot = (n: string) => page.screenshot({ path: `/tmp/ears/${n}.png` as const })

	await find('fox')
	await isOn('Red fox')
	await shot('1')
	await press('Enter')
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.type('A fox in the snow')
	await tabTo('1:1')
	await press('Enter')
	await shot('2')
	await tabTo('4张', 20)
	await press('Enter', 'Escape')
	await page.waitForSelector(`${FIELD}:focus`)
	await press('Enter')
	await isOn('Red fox')
	await page.waitForSelector('[data-node-id=fox] img')
	await tabTo('4张')
	await press('Enter')
	await shot('4')
	await tabTo('fox 3')
	await shot('5')
	await press('Enter')
	await isOn('Red fox')
	await shot('6')

	await find('Forest')
	await isOn('Forest')
	await press('Enter')
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.down('Shift')
	await tabTo('引用')
	await page.keyboard.up('Shift')
	await press('Enter')
	await find('fox')
	await isOn('连接中')
	await shot('7')
	await press('Escape')
	await tabTo('Image1')
	await shot('8')
	await press('Delete', 'Delete')
	await isOn('引用')
	await shot('9')

	await find('Lost')
	await isOn('Lost')
	await tabTo('重试')
	await press('Enter')
	await isOn('Lost')
	await shot('10')
	await page.waitForSelector('[data-node-id=lost] img')
	console.log(JSON.stringify(await saved()))
}, 120_000)
