import type { Page } from 'puppeteer-core'
import { expect, test } from 'vitest'
import { press } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'

const FIELD = '.prompt-bar textarea'
const isWriting = (page: Page) => page.waitForFunction((field) => document.activeElement?.matches(field), {}, FIELD)
const written = (page: Page) => page.$eval(FIELD, (field) => (field as HTMLTextAreaElement).value)
const count = (page: Page, selector: string) => page.$$eval(selector, (found) => found.length)
const NODES = '[data-node-id]'
const EDGES = '[data-edge-id]'

test('what is typed after a node was added or clicked is its prompt; chains grow only where somebody wants them', async () => {
	const userData = newUserData()
	settleUser(userData)
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	const add = async (kind: string) => {
		await page.keyboard.press('Escape')
		await page.keyboard.press('n')
		await press(page, kind, 'menuitem')
		await isWriting(page)
	}
	await add('图片')
	await add('图片')
	expect([await count(page, NODES), await count(page, EDGES)]).toEqual([2, 0])

	await page.keyboard.type('cat on a roof')
	expect(await written(page)).toBe('cat on a roof')
	for (const _letter of 'cat on a roof') await page.keyboard.press('Backspace')
	await page.keyboard.press('Backspace')
	expect(await count(page, NODES)).toBe(2)
	await add('视频')
	expect([await count(page, NODES), await count(page, EDGES)]).toEqual([3, 1])

	await page.keyboard.press('Delete')
	await page.waitForFunction((nodes) => document.querySelectorAll(nodes).length === 2, {}, NODES)
	await page.locator(NODES).click()
	await isWriting(page)
	await page.keyboard.press('Space')
	await page.waitForSelector(FIELD, { hidden: true })
})
