import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { call } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { falImages } from './vendors/falImages'
import { geminiContent } from './vendors/geminiContent'
import { geminiFilms } from './vendors/geminiFilms'
import { startVendor } from './vendors/startVendor'

const apiKey = 'key-1'
const board = {
	nodes: [
		{ id: 'picture', type: 'image', x: 0, y: 0, data: { aspectRatio: '16:9', resolution: '2K' } },
		{ id: 'film', type: 'video', x: 400, y: 0, data: { aspectRatio: '16:9', resolution: '1080P', durationSec: 8 } },
	],
	edges: [],
}

/** Writes a prompt into the node's bar, presses Enter, and waits for what comes. Gives what the bar has promised. */
async function make(page: Page, nodeId: string, result: string): Promise<string> {
	await page.locator(`[data-node-id="${nodeId}"]`).click()
	await page.waitForSelector('.prompt-bar textarea')
	await page.keyboard.press('Enter')
	await page.waitForSelector('.prompt-bar textarea:focus')
	await page.keyboard.type('Rain on glass')
	const promised = await page.$eval('.prompt-bar', (bar) => bar.textContent ?? '')
	await page.keyboard.press('Enter')
	await page.waitForSelector(`[data-node-id="${nodeId}"] ${result}`, { timeout: 40_000 })
	return promised
}

async function open(type: string, ...apis: Parameters<typeof startVendor>) {
	const vendor = await startVendor(...apis)
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, board)
	const page = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await page.waitForSelector(OPEN_CANVAS)
	await call(page, 'providers.upsert', { id: 'mine', type, apiKey, apiHost: vendor.url, isDefault: true })
	const orders = () => vendor.requests.filter(({ method }) => method === 'POST').map(({ body }) => body)
	return { page, orders }
}

test('with nothing but a key of Gemini, one press brings a picture and one a film, as the bar has promised', async () => {
	const { page, orders } = await open('gemini', geminiContent({ apiKey }), geminiFilms({ apiKey, sendsFilm: true }))
	expect(await make(page, 'picture', 'img')).toMatch(/16:9.*2K/)
	expect(await make(page, 'film', 'video')).toMatch(/16:9.*1080P.*8s/)
	expect(orders()).toMatchObject([
		{ generationConfig: { imageConfig: { aspectRatio: '16:9', imageSize: '2K' } } },
		{ response_format: { aspect_ratio: '16:9', resolution: '1080p', duration: '8s' } },
	])
})

test('with nothing but a key of fal, one press brings a picture', async () => {
	const { page, orders } = await open('fal', falImages({ apiKey }))
	expect(await make(page, 'picture', 'img')).toMatch(/16:9.*2K/)
	expect(orders()).toMatchObject([{ image_size: { width: 2048, height: 1152 } }])
})
