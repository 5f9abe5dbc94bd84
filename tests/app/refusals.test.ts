import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { call, closeByEscape, orderFor, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'
import { OWN_MODELS, ollama } from './vendors/ollama'
import { openAiImages, openAiModels } from './vendors/openai'
import { startVendor } from './vendors/startVendor'

const SMALL = { width: 800, height: 600 }

async function startOpenAi() {
	const options = { apiKey: 'key-1' }
	const vendor = await startVendor(openAiModels(options), openAiImages(options))
	onTestFinished(vendor.close)
	return vendor
}

/** Waits until a text is in view without scrolling. */
async function showsInWindow(page: Page, text: string) {
	const found = await page.waitForSelector(`::-p-text(${text})`)
	await page.waitForFunction(
		(element) => {
			const { top, bottom } = element!.getBoundingClientRect()
			return top >= 0 && bottom <= innerHeight
		},
		{ timeout: 10_000 },
		found,
	)
}

const typeKey = async (settings: Page, key: string) => {
	await settings.locator('input[type=password]').fill(key)
}

test('the tour stays where a key is refused, says why, and goes on once another one works', async () => {
	const vendor = await startOpenAi()
	const app = await startApp()
	const page = await app.page()
	for (const _step of ['welcome', 'sample']) await press(page, '继续')
	await press(page, '打开服务商设置')
	let settings = await app.page('settings')
	await settings.setViewport(SMALL)
	await settings.locator('main input').fill('openai.com')
	await press(settings, '展开')
	await settings.locator('input[type=url]').fill(`${vendor.url}/v1`)
	for (const key of ['Enter', 'Tab'] as const) {
		await typeKey(settings, `sk-wrong-by-${key}`)
		await settings.keyboard.press(key)
		await showsInWindow(settings, 'Incorrect API key provided')
	}
	await typeKey(settings, 'sk-wrong-at-the-end')
	await closeByEscape(settings)
	await sees(page, 'Incorrect API key provided')
	await sees(page, '3 / 5')

	await press(page, '打开服务商设置')
	settings = await app.page('settings')
	await settings.waitForSelector('input[type=password]:focus')
	await closeByEscape(settings)
	await call(page, 'providers.upsert', { id: 'relay', type: 'openai', apiHost: vendor.url, apiKey: 'key-1' })
	await sees(page, '4 / 5')
	expect(await call(page, 'routes.resolve', 'text-to-image')).toMatchObject({ providerId: 'relay' })
})

test('from a picture that fails for its key one click leads to that key', async () => {
	const vendor = await startOpenAi()
	const userData = newUserData()
	const node = { id: 'a', type: 'image', x: 0, y: 0, width: 320, height: 240, data: {} }
	settleUser(userData, { nodes: [node], edges: [] })
	const stored = { id: 'openai', type: 'openai', name: 'OpenAI', apiHost: vendor.url, encrypted: false }
	writeFileSync(join(userData, 'providers.json'), JSON.stringify([{ ...stored, apiKeyEnc: btoa('sk-old') }]))
	const { app, page } = await openCanvas(userData)
	await orderFor(page, 'a', 'A cat')
	await sees(page, 'OpenAI 不接受该 API Key')
	await press(page, '打开设置')
	const settings = await app.page('settings')
	await settings.waitForSelector('input[type=password]:focus')
	await settings.keyboard.type('key-1')
	await closeByEscape(settings)
	await press(page, '重试')
	await page.waitForSelector('[data-node-id=a] img')
})

test('who has a server of texts and no key gets one at the first press', async () => {
	const server = await startVendor(ollama(OWN_MODELS))
	onTestFinished(server.close)
	const userData = newUserData()
	settleUser(userData)
	// A provider in the form that an earlier release has stored.
	const models = [{ modelId: 'llama3.3', caps: ['Text'] }]
	const stored = { id: 'ollama', type: 'ollama', name: 'Ollama', apiHost: server.url, enabled: false, models }
	writeFileSync(join(userData, 'providers.json'), JSON.stringify([stored]))
	const { app, page } = await openCanvas(userData)
	await press(page, '设置')
	const settings = await app.page('settings')
	await press(settings, 'AI 服务商', 'tab')
	await press(settings, 'OpenAI', 'switch')
	await press(settings, 'Ollama', 'switch')
	await sees(settings, '2 个模型')
	await closeByEscape(settings)
	await page.keyboard.press('n')
	await press(page, '文本', 'menuitem')
	await page.waitForSelector('.prompt-bar textarea:focus')
	await page.keyboard.type('Hello')
	await page.keyboard.press('Enter')
	await sees(page, 'You said: Hello')
})
