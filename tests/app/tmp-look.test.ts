import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { onTestFinished, test } from 'vitest'
import { orderFor, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { openAiImages, openAiModels } from './vendors/openai'
import { startVendor } from './vendors/startVendor'

const OUT = '/tmp/refused-look'
mkdirSync(OUT, { recursive: true })
const look = async (page: Page, locale: string, mode: string) => {
	await page.evaluate(
		(locale, mode) => {
			localStorage.setItem('vellora:locale', locale)
			localStorage.setItem(
				'vellora:theme-prefs',
				JSON.stringify({ mode, lightTheme: 'builtin-light', darkTheme: 'builtin-dark' }),
			)
			window.dispatchEvent(new Event('focus'))
		},
		locale,
		mode,
	)
	await new Promise((r) => setTimeout(r, 600))
}
const LOOKS = [
	['zh-CN', 'light'],
	['en-US', 'dark'],
] as const

test('look', async () => {
	const options = { apiKey: 'key-1' }
	const vendor = await startVendor(openAiModels(options), openAiImages(options))
	onTestFinished(vendor.close)
	const userData = newUserData()
	const at = (id: string, type: string, x: number, y: number, width: number, height: number, data = {}) => ({
		...{ id, type, x, y, width, height, data },
	})
	settleUser(userData, {
		nodes: [
			at('a', 'image', 0, 0, 320, 240),
			at('b', 'image', 360, 0, 300, 140, {
				status: 'failed',
				error:
					'OpenAI does not accept the API key. Nothing was ordered: correct it under Settings → AI providers, then try again: No.',
			}),
			at('c', 'music', 0, 300, 320, 240, {
				status: 'failed',
				error:
					"The API key of OpenAI lies in the system's keychain, which can't be opened. Unlock the keychain and try again, or type the key once more",
			}),
			at('d', 'video', 360, 300, 200, 200, {
				status: 'failed',
				error:
					'OpenAI does not accept the API key. Nothing was ordered: correct it under Settings → AI providers, then try again: No.',
			}),
		],
		edges: [],
	})
	const stored = { id: 'openai', type: 'openai', name: 'OpenAI', apiHost: vendor.url, encrypted: false }
	writeFileSync(join(userData, 'providers.json'), JSON.stringify([{ ...stored, apiKeyEnc: btoa('sk-old') }]))
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	await orderFor(page, 'a', 'A cat')
	await sees(page, 'OpenAI 不接受该 API Key')
	for (const [l, m] of LOOKS) {
		await look(page, l, m)
		await page.screenshot({ path: `${OUT}/nodes-${l}.png` })
	}
	await press(page, 'Open settings')
	const settings = await app.page('settings')
	await settings.setViewport({ width: 800, height: 600 })
	await settings.waitForSelector('input[type=password]:focus')
	for (const [l, m] of LOOKS) {
		await look(settings, l, m)
		await settings.screenshot({ path: `${OUT}/card-${l}.png` })
	}
	await settings.keyboard.type('sk-wrong')
	await settings.keyboard.press('Enter')
	await sees(settings, 'Incorrect API key')
	await new Promise((r) => setTimeout(r, 600))
	await settings.screenshot({ path: `${OUT}/card-enter.png` })
	await settings.locator('input[type=password]').fill('sk-wrong-2')
	await settings.keyboard.press('Tab')
	await new Promise((r) => setTimeout(r, 1500))
	await settings.screenshot({ path: `${OUT}/card-tab.png` })
	// custom provider
	await press(settings, 'Add custom provider').catch(() => {})
	await new Promise((r) => setTimeout(r, 600))
	await settings.screenshot({ path: `${OUT}/custom.png` })
}, 120_000)

test('tour', async () => {
	const vendor = await startVendor(openAiModels({ apiKey: 'key-1' }))
	onTestFinished(vendor.close)
	const app = await startApp()
	const page = await app.page()
	for (const _step of ['welcome', 'sample']) await press(page, '继续')
	await press(page, '打开服务商设置')
	const settings = await app.page('settings')
	await settings.locator('main input').fill('openai.com')
	await press(settings, '展开')
	await settings.locator('input[type=url]').fill(`${vendor.url}/v1`)
	await settings.locator('input[type=password]').fill('sk-wrong')
	await settings.keyboard.press('Escape')
	await sees(page, 'Incorrect API key provided')
	for (const [l, m] of LOOKS) {
		await look(page, l, m)
		await page.screenshot({ path: `${OUT}/tour-${l}.png` })
	}
}, 120_000)
