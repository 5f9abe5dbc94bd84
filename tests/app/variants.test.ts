/*
 * Orders pictures for one node three times and checks which are kept, in what order, and with
 * which prompt. The node is linked to a style node, whose words must join each request without
 * entering the text that the user gets back. The second order loses one picture to an error, so
 * seven remain. They must survive a restart with the chosen one ahead of the rest of its order.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, orderFor, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const box = { y: 0, width: 240, height: 240 }
const board = {
	nodes: [
		{ ...box, id: 'shoe', type: 'image', label: 'Shoe', x: 300, data: { aspectRatio: '1:1', imageCount: 4 } },
		{ ...box, id: 'noir', type: 'style', label: 'Noir', x: 0, data: { positivePrompt: 'film noir' } },
	],
	edges: [{ id: 'look', sourceId: 'noir', targetId: 'shoe' }],
}

/** Waits until the node shows this many pictures, and returns their files. */
const shown = async (page: Page, count: number): Promise<string[]> => {
	const found = await page.waitForFunction(
		(count) => {
			const pictures = [...document.querySelectorAll<HTMLImageElement>('[data-node-id="shoe"] img')]
			// A picture counts once it has loaded, which gives it a width above 0. Until then the
			// function returns false and is run again.
			const isThere = pictures.length === count && pictures.every(({ naturalWidth }) => naturalWidth > 0)
			return isThere && pictures.map(({ src }) => new URL(src).pathname)
		},
		{ timeout: 20_000 },
		count,
	)
	return (await found.jsonValue()) as string[]
}
/**
 * Clicks one picture of the open set and waits until the node shows a single one, whose path it
 * returns.
 */
const choose = async (page: Page, index: number) => {
	const cells = await page.$$('[data-node-id="shoe"] button:has(img)')
	await cells[index]!.click()
	const [url] = await shown(page, 1)
	return url
}

test('a chosen picture outlives the next ones and a restart, and gives back the words that made it', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(seedream({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, board)
	const { app, page } = await openCanvas(userData)
	const apiHost = `${vendor.url}/api/v3`
	await call(page, 'providers.upsert', { id: 'o', type: 'doubao', apiKey, apiHost, isDefault: true })

	await orderFor(page, 'shoe', 'a shoe on ice')
	await press(page, '4张')
	const four = await shown(page, 4)
	const chosen = await choose(page, 2)
	expect(chosen).toBe(four[2])
	// One of the next four requests fails, so three pictures join the first four, making seven.
	vendor.answerNext({ status: 400, body: { error: { message: 'Too dark' } } })
	await orderFor(page, 'shoe', ' and fire')
	await sees(page, '4 张中只收到 3 张')
	await press(page, '7张')
	await shown(page, 7)
	await app.quit()

	const { page: later } = await openCanvas(userData)
	const all = await shown(later, 7)
	// The newest order comes first, at 0 to 2. The earlier one follows with its chosen picture,
	// index 2, moved to the front: 2, 0, 1, 3.
	expect(all.slice(3)).toEqual([chosen, four[0], four[1], four[3]])
	expect(await choose(later, 3)).toBe(chosen)
	await later.locator('[data-node-id="shoe"]').click()
	await press(later, '信息')
	await press(later, '放回提示词')
	await later.waitForFunction(() => document.querySelector('textarea')?.value === 'a shoe on ice')
	await later.keyboard.press('Enter')
	// Three orders of four requests each; the one that failed counts too.
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(12), { timeout: 20_000 })
	const prompts = vendor.requests.map(({ body }) => body.prompt)
	expect(prompts[0]).toBe('a shoe on ice\nStyle: film noir.')
	// Equal prompts show that the style was added once again, not on top of words that already
	// held it.
	expect(prompts.slice(8)).toEqual(prompts.slice(0, 4))
}, 120_000)
