/*
 * Checks at the image vendor's end what a style adds to an order. The first test sends the same
 * words from a plain and an enhanced node, then saves the finished picture as a style, deletes its
 * node and uses the style after a restart. The second test redraws a picture that is wired into a
 * style node. Both read the bodies of the vendor's requests, so they see the exact prompt, size
 * and reference.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, press } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { agnesImages } from './vendors/agnes'
import { PICTURE } from './vendors/pictures'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const PROMPT = '.prompt-bar textarea'
/**
 * The full text is spelled out here because the first test compares it word for word.
 */
const NOIR =
	'Style: black and white film noir, high contrast lighting, dramatic chiaroscuro shadows, 1940s aesthetic, low-key ' +
	'lighting, venetian blind shadow patterns, anamorphic composition, grainy 35mm film. Avoid: colorful vibrant, bright ' +
	'daylight, flat lighting, anime, 3d render, watercolor pastel, oil painting color, pixel art, comic book.'

const picture = (id: string, x: number, data = {}) => {
	return { id, type: 'image', label: id, x, y: 0, width: 240, height: 240, data: { aspectRatio: '1:1', ...data } }
}
/**
 * The nodes differ in one skill: b has its prompt enhanced and a sends it as written.
 */
const board = { nodes: [picture('a', 0), picture('b', 400, { skills: ['enhance-prompt'] })], edges: [] }

/**
 * Chip is the label that the style button has at the moment: "风格" before a choice, later the name
 * of the chosen style. The search has to leave a single entry.
 */
async function pickStyle(page: Page, chip: string, search: string): Promise<void> {
	await press(page, chip)
	await page.waitForSelector('[data-panel] li')
	await page.keyboard.type(search)
	// The click below takes the first entry it finds. Before the list has shrunk to one, that
	// could be another style.
	await page.waitForFunction(() => document.querySelectorAll('[data-panel] [data-state=active] li').length === 1)
	await page.locator('[data-panel] li button').click()
	// Typing may go on once the prompt has the focus again.
	await page.waitForFunction((prompt) => document.activeElement?.matches(prompt), {}, PROMPT)
}

test('a style joins what people write, word for word; one made of a picture lends that after a restart', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(seedream({ apiKey }))
	onTestFinished(vendor.close)
	// Waits for an exact total, counted from the start of the test, so a surplus order fails too.
	const made = (count: number) => vi.waitFor(() => expect(vendor.requests).toHaveLength(count), { timeout: 20_000 })
	const userData = newUserData()
	settleUser(userData, board)
	const { app, page } = await openCanvas(userData)
	const apiHost = `${vendor.url}/api/v3`
	await call(page, 'providers.upsert', { id: 'o', type: 'doubao', apiKey, apiHost, isDefault: true })

	for (const [index, id] of ['a', 'b'].entries()) {
		await page.locator(`[data-node-id="${id}"]`).click()
		await page.waitForSelector(PROMPT)
		await pickStyle(page, '风格', '黑色电影')
		await page.keyboard.type('a man waits for a train')
		await page.keyboard.press('Enter')
		await made(index + 1)
	}
	const [plain, enhanced] = vendor.requests.map(({ body }) => body.prompt)
	expect(plain).toBe(`a man waits for a train\n${NOIR}`)
	expect(enhanced).toMatch(/^Clean digital illustration: a man waits for a train\./)
	// The enhancer may rewrite the first line, which holds the person's words. The style stays on
	// a line of its own, unchanged.
	expect(enhanced.split('\n').slice(1)).toEqual([NOIR])

	await page.waitForSelector('[data-node-id="a"] img')
	await page.locator('[data-node-id="a"]').click()
	await press(page, '存为风格')
	await page.waitForSelector('[role=dialog] form')
	// With this box ticked, the style lends its cover as a reference picture, which the last order
	// has to contain.
	await press(page, '把封面用作参考图（占用一个参考图名额）', 'checkbox')
	await press(page, '保存风格')
	// The dialog has to be gone first, so that Delete reaches the selected node on the canvas.
	await page.waitForSelector('[role=dialog]', { hidden: true })
	// Without the node, the style has to bring the picture from its own data after the restart.
	await page.keyboard.press('Delete')
	await page.waitForSelector('[data-node-id="a"]', { hidden: true })
	await app.quit()

	const { page: later } = await openCanvas(userData)
	await later.locator('[data-node-id="b"]').click()
	await later.waitForSelector(PROMPT)
	// Node b still has the film noir style, so its button carries that name. The new style is
	// found by the words that its picture was made from.
	await pickStyle(later, '黑色电影', 'a man waits')
	await later.keyboard.type('a dog')
	await later.keyboard.press('Enter')
	await made(3)
	// The style has to end the prompt, so nothing of the former noir text can follow it.
	expect(vendor.requests[2]!.body).toMatchObject({
		prompt: expect.stringMatching(/\nStyle: a man waits for a train\.$/),
		image: expect.stringMatching(/^data:image/),
	})
}, 120_000)

test('a picture that is wired into a style is redrawn beside it, in its own shape, also far out', async () => {
	const apiKey = 'key-1'
	const draw = agnesImages({ apiKey })
	// The delay leaves time to zoom out before the picture arrives.
	const vendor = await startVendor((request) => ({ ...draw(request), afterMs: 2000 }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	const imageUrl = `data:image/png;base64,${Buffer.from(PICTURE.png).toString('base64')}`
	const style = { presetId: 'mine', styleName: 'Mine', positivePrompt: 'woodcut' }
	settleUser(userData, {
		nodes: [
			picture('a', 0, { imageUrl }),
			{ id: 's', type: 'style', label: 'Mine', x: 300, y: 0, width: 320, height: 300, data: style },
		],
		edges: [{ id: 'e', sourceId: 'a', targetId: 's' }],
	})
	const { page } = await openCanvas(userData)
	const agnes = { id: 'o', type: 'agnes', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', {
		...agnes,
		models: [{ modelId: 'agnes-image-2.1-flash', caps: ['Image'], enabled: true }],
	})

	// The order is placed first and the view zoomed out afterwards, so the new node has to appear
	// while the canvas is far out.
	await press(page, '重绘')
	await page.keyboard.down('Control')
	for (let step = 0; step < 8; step++) await page.keyboard.press('-')
	await page.keyboard.up('Control')
	// Far enough out, the style node no longer shows an image. This confirms that the zoom has
	// taken effect.
	await page.waitForSelector('[data-node-id="s"] img', { hidden: true })
	// The board starts with two nodes, so the third is the redrawn picture.
	await page.waitForFunction(() => document.querySelectorAll('[data-node-id]').length === 3, { timeout: 20_000 })
	// 1152 by 864 is 4:3, though the wired node is square and asks for 1:1. The shape therefore
	// doesn't come from the node's settings.
	expect(vendor.requests.map(({ body }) => body)).toMatchObject([
		{ prompt: 'woodcut', size: '1152x864', extra_body: { image: expect.stringMatching(/^data:image/) } },
	])
})
