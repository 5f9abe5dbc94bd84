import { chmodSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launch, type Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { findChromium } from '../../main/shell/chromium'
import { press, sees } from './pageSteps'
import { newUserData, startApp } from './startApp'
import { openAiImages } from './vendors/openai'
import { startVendor } from './vendors/startVendor'

const SAMPLE_NODE = '[data-node-id^=node-sample-gen]'

/** Stands where the system's command for opening addresses would, and keeps what it was asked to open. */
function systemBrowser(folder: string) {
	const opened = join(folder, 'opened')
	mkdirSync(join(folder, 'bin'), { recursive: true })
	writeFileSync(
		join(folder, 'bin/xdg-open'),
		`#!/bin/sh\nprintf %s "$1" > '${opened}.part' && mv '${opened}.part' '${opened}'\n`,
	)
	chmodSync(join(folder, 'bin/xdg-open'), 0o755)
	return {
		env: { PATH: `${join(folder, 'bin')}:${process.env.PATH}` },
		openedUrl: () => vi.waitFor(() => readFileSync(opened, 'utf8'), { timeout: 10_000 }),
	}
}

async function newBrowserPage(): Promise<Page> {
	const args = process.getuid?.() === 0 ? ['--no-sandbox'] : []
	const browser = await launch({ executablePath: findChromium(), args })
	onTestFinished(() => browser.close())
	return await browser.newPage()
}

test('a new user gets from the first start to the canvas, and straight there the next time', async () => {
	const userData = newUserData()
	const system = systemBrowser(newUserData())
	const first = await startApp({ userData, env: system.env })
	const page = await first.page()
	await sees(page, '欢迎使用 Vellora')
	await sees(page, '1 / 5')
	await press(page, '继续')
	await press(page, '放到画布上')
	await sees(page, '示例已在画布上')
	await press(page, '继续')
	await press(page, '打开服务商设置')
	const settings = await first.page('settings')
	await settings.waitForSelector('::-p-aria([name="AI 服务商"][role="tab"])[aria-selected=true]')
	await press(page, '继续')
	await press(page, '登录')

	const browser = await newBrowserPage()
	await browser.goto(await system.openedUrl())
	const shortCode = await browser.$eval('.code', (code) => code.textContent ?? '')
	await sees(page, shortCode)
	await browser.type('[name=name]', 'Mei')
	await browser.type('[name=email]', 'mei@example.com')
	await Promise.all([browser.waitForNavigation(), browser.click('button')])
	expect(await browser.$eval('h1', (title) => title.textContent)).toContain('Mei')

	await sees(page, '帮助改进 Vellora')
	await press(page, '不允许')
	await page.waitForSelector(SAMPLE_NODE)
	expect(await first.quit()).toBe(0)

	const offline = await startApp({ userData, env: { VELLORA_WEB_URL: 'http://127.0.0.1:9' } })
	await (await offline.page()).waitForSelector(SAMPLE_NODE)
})

test('a newcomer with a key at hand has a first picture after few clicks', async () => {
	const vendor = await startVendor(openAiImages({ apiKey: 'key-1' }))
	onTestFinished(vendor.close)
	const system = systemBrowser(newUserData())
	const app = await startApp({ env: system.env })
	const page = await app.page()
	let clicks = 0
	const click = async (at: Page, name: string) => {
		await press(at, name)
		clicks++
	}
	await click(page, '继续')
	await click(page, '放到画布上')
	await sees(page, '示例已在画布上')
	await click(page, '继续')
	await click(page, '打开服务商设置')
	const settings = await app.page('settings')
	await settings.waitForSelector('main input')
	await settings.locator('main input').fill('openai.com')
	await click(settings, '展开')
	await settings.locator('input[type=url]').fill(`${vendor.url}/v1`)
	await settings.locator('input[type=password]').fill('key-1')
	await settings.keyboard.press('Escape')
	// The tour goes on by itself.
	await click(page, '登录')
	const browser = await newBrowserPage()
	const url = await system.openedUrl()
	expect(url).toContain('lang=zh')
	await browser.goto(url)
	await browser.type('[name=name]', 'Mei')
	await browser.type('[name=email]', 'mei@example.com')
	await browser.click('button')
	clicks++
	await click(page, '不允许')
	await page.waitForFunction(() => document.activeElement?.matches('.prompt-bar textarea'))
	await page.keyboard.press('Enter')
	await page.waitForSelector(`${SAMPLE_NODE} img`)
	expect(clicks).toBe(8)
})
