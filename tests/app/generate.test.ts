/*
 * Follows one person through prompts, references and a restart, with a local vendor that draws the
 * pictures. The first order fails for want of a provider and must leave the text in the field;
 * after one is set up, the same text is sent with Enter. The second prompt refers to the first
 * picture, once by a click on its node and once from the list that opens while typing. Unsent
 * words are then typed just before the app quits, and the later start must bring back both the
 * pictures and the prompts.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, sees } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const PROMPT = '.prompt-bar textarea'

/**
 * Two empty image nodes and a film that has already failed. Its stored error is English, and the
 * test expects to read it in Chinese.
 */
const board = {
	nodes: [
		{ id: 'a', type: 'image', label: 'City', x: 0, y: 0, width: 240, height: 240, data: { aspectRatio: '1:1' } },
		{ id: 'b', type: 'image', label: 'Cat', x: 300, y: 0, width: 240, height: 240, data: { aspectRatio: '1:1' } },
		{ id: 'c', type: 'video', x: 600, y: 0, data: { status: 'failed', error: 'Timed out after 20 min' } },
	],
	edges: [],
}

/** Waits until a node shows its picture, and returns it. */
const shownPicture = (page: Page, nodeId: string) =>
	page
		.waitForFunction(
			(id) => {
				const picture = document.querySelector<HTMLImageElement>(`[data-node-id="${id}"] img`)
				// The natural width is 0 until the picture has loaded, so an img element with a
				// broken or pending source doesn't end the wait.
				return picture?.naturalWidth ? picture.src : undefined
			},
			{ timeout: 20_000 },
			nodeId,
		)
		.then((handle) => handle.jsonValue())

test('people write a prompt, watch its picture appear, refer to it, and find it again after a restart', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(seedream({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, board)
	const { app, page } = await openCanvas(userData)
	await sees(page, '等待 20 分钟仍未完成，已超时')

	const open = async (nodeId: string) => {
		await page.locator(`[data-node-id="${nodeId}"]`).click()
		await page.waitForSelector(PROMPT)
		await page.keyboard.press('Enter')
		// Letters typed before the field has the focus would go to the canvas instead.
		await page.waitForFunction((prompt) => document.activeElement?.matches(prompt), {}, PROMPT)
	}
	const written = () => page.$eval(PROMPT, (field) => (field as HTMLTextAreaElement).value)

	await open('a')
	await page.keyboard.type('A city of glass')
	await page.keyboard.press('Enter')
	// Without a provider the order is refused beside the prompt, and the text must still be there
	// to be sent again.
	const reason = await page.waitForSelector('.prompt-bar [role=alert]')
	expect(await reason!.evaluate((notice) => notice.textContent)).toContain('尚未配置服务商')
	expect(await written()).toBe('A city of glass')

	await call(page, 'providers.upsert', {
		id: 'o',
		type: 'doubao',
		apiKey,
		apiHost: `${vendor.url}/api/v3`,
		isDefault: true,
	})
	// The error disappears as soon as a provider is there.
	await page.waitForSelector('.prompt-bar [role=alert]', { hidden: true })
	await page.keyboard.press('Enter')
	// The prompt closes when the order is taken, in contrast to the refusal above.
	await page.waitForSelector(PROMPT, { hidden: true })
	const picture = await shownPicture(page, 'a')

	await open('b')
	await page.keyboard.type('A cat before @')
	// Right after an @ a click on another node puts its picture into the prompt, and the prompt of
	// `b` stays open.
	await page.locator('[data-node-id="a"]').click()
	await vi.waitFor(async () => expect(await written()).toBe('A cat before @Image1 '), 15_000)
	await page.keyboard.type('and @i')
	await page.waitForSelector('[role=option]')
	// Escape only closes the list. The field keeps the caret.
	await page.keyboard.press('Escape')
	await page.waitForSelector('[role=option]', { hidden: true })
	await page.keyboard.type('m')
	await page.waitForSelector('[role=option]')
	await page.keyboard.press('Enter')
	expect(await written()).toBe('A cat before @Image1 and @Image1 ')
	// After a complete name no list is open, so Enter sends the prompt.
	await page.keyboard.press('Backspace')
	await page.keyboard.press('Enter')
	await shownPicture(page, 'b')
	// The names stay in the text that the vendor gets, and there have been exactly two orders. The
	// refused one never went out.
	expect(vendor.requests.map(({ body }) => body.prompt)).toEqual([
		'A city of glass',
		'A cat before @Image1 and @Image1',
	])
	await open('a')
	// These words aren't sent. Quitting straight after them checks that a prompt is saved without
	// an order.
	await page.keyboard.type(' at dusk')
	await app.quit()

	const later = await (await startApp({ userData, env: SETTLED_ENV })).page()
	// Compares the paths alone, so the rest of the address may differ between two starts.
	expect(new URL((await shownPicture(later, 'a')) ?? '').pathname).toBe(new URL(picture ?? '').pathname)
	await shownPicture(later, 'b')
	const promptOf = async (nodeId: string) => {
		await later.locator(`[data-node-id="${nodeId}"]`).click()
		return await later.waitForSelector(PROMPT).then((field) => field!.evaluate((area) => area.textContent))
	}
	expect(await promptOf('b')).toBe('A cat before @Image1 and @Image1')
	// Closes the prompt of `b` first, so that the next field found is the one of `a`.
	await later.keyboard.press('Escape')
	expect(await promptOf('a')).toBe('A city of glass at dusk')
})
