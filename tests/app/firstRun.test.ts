/*
 * Walks through the first start as a newcomer does, from the welcome to a canvas with a sample
 * node, with the login in a separate browser. The app hands the login address to the system's
 * opener, which is replaced by a script that writes it to a file, and a second browser goes on
 * from there. One test covers the whole tour and a later start, one counts the clicks up to the
 * first picture, and one checks that the layout stands still. Provider setup comes in two variants
 * that share one click counter with the test.
 */
import { chmodSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launch, type Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { findChromium } from '../../main/shell/chromium'
import { type Locale, siteName, translateFor } from '../../renderer/core/locale'
import { call, closeByEscape, press, sees } from './pageSteps'
import { newUserData, type RunningApp, startApp } from './startApp'
import { openAiImages } from './vendors/openai'
import { startVendor } from './vendors/startVendor'
import { startWebSite } from './vendors/webSite'
import { accountPage } from './webAccount'

/**
 * Matches the beginning of the id, so the test doesn't depend on what follows it.
 */
const SAMPLE_NODE = '[data-node-id^=node-sample-gen]'

/** Replaces the system's command for opening addresses, and keeps the addresses. */
function systemBrowser(folder: string) {
	const opened = join(folder, 'opened')
	mkdirSync(join(folder, 'bin'), { recursive: true })
	// The address goes to a second file that is then renamed, so a reader finds either no file or
	// the whole address. `printf %s` adds no line break and leaves percent signs in the address
	// alone.
	writeFileSync(
		join(folder, 'bin/xdg-open'),
		`#!/bin/sh\nprintf %s "$1" > '${opened}.part' && mv '${opened}.part' '${opened}'\n`,
	)
	// The search through PATH takes only files that may be executed, and writeFileSync doesn't set
	// that permission by default.
	chmodSync(join(folder, 'bin/xdg-open'), 0o755)
	// The folder stands first in PATH, so its xdg-open wins over an installed one.
	return {
		env: { PATH: `${join(folder, 'bin')}:${process.env.PATH}` },
		// Reading throws as long as the file is missing, and waitFor tries again until the app has
		// opened an address or ten seconds are over.
		openedUrl: () => vi.waitFor(() => readFileSync(opened, 'utf8'), { timeout: 10_000 }),
	}
}

async function newBrowserPage(): Promise<Page> {
	// Chromium refuses to start as root with its sandbox on. Windows has no getuid, hence the
	// optional call.
	const args = process.getuid?.() === 0 ? ['--no-sandbox'] : []
	const browser = await launch({ executablePath: findChromium(), args })
	onTestFinished(() => browser.close())
	return await browser.newPage()
}

test('a new user gets from the first start to the canvas, and straight there the next time', async () => {
	const userData = newUserData()
	// The script gets a folder of its own, apart from the user data that the second start uses
	// again.
	const system = systemBrowser(newUserData())
	const first = await startApp({ userData, env: system.env })
	const page = await first.page()
	await sees(page, '欢迎使用 Vellora')
	await sees(page, '1 / 5')
	await press(page, '继续')
	await press(page, '放到画布上')
	await press(page, '打开服务商设置')
	const settings = await first.page('settings')
	await settings.waitForSelector('::-p-aria([name="AI 服务商"][role="tab"])[aria-selected=true]')
	await press(page, '继续')
	await press(page, '登录')

	const browser = await newBrowserPage()
	await browser.goto(await system.openedUrl())
	// The page in the browser and the app must show the same code, so that people can tell that
	// both belong to one login.
	const shortCode = await browser.$eval('.code', (code) => code.textContent ?? '')
	await sees(page, shortCode)
	await browser.type('[name=name]', 'Mei')
	await browser.type('[name=email]', 'mei@example.com')
	// The wait starts before the click. Otherwise the new page could be there before anyone waits
	// for it, and the wait would never end well.
	await Promise.all([browser.waitForNavigation(), browser.click('button')])
	expect(await browser.$eval('h1', (title) => title.textContent)).toContain('Mei')

	await sees(page, '帮助改进 Vellora')
	await press(page, '不允许')
	await page.waitForSelector(SAMPLE_NODE)
	expect(await first.quit()).toBe(0)

	// Same user data, but a web address at a local port where this test has started nothing. The
	// canvas has to open without the login site.
	const offline = await startApp({ userData, env: { VELLORA_WEB_URL: 'http://127.0.0.1:9' } })
	await (await offline.page()).waitForSelector(SAMPLE_NODE)
})

/**
 * What both ways to a provider need from the test. `click` takes the promise of a click that is
 * already under way.
 */
interface Newcomer {
	app: RunningApp
	page: Page
	locale: Locale
	/** Counts the clicks. */
	click(doing: Promise<unknown>): Promise<void>
}

/**
 * Sets up a provider by key with two counted clicks: one opens the settings, one expands the
 * entry. Typing into the fields and closing by Escape don't count.
 */
async function withKey({ app, page, locale, click }: Newcomer): Promise<void> {
	const vendor = await startVendor(openAiImages({ apiKey: 'key-1' }))
	onTestFinished(vendor.close)
	await click(press(page, translateFor(locale, 'onboarding.guide.key.openSettings')))
	const settings = await app.page('settings')
	await settings.waitForSelector('main input')
	await settings.locator('main input').fill('openai.com')
	await click(press(settings, translateFor(locale, 'common.expand')))
	await settings.locator('input[type=url]').fill(`${vendor.url}/v1`)
	await settings.locator('input[type=password]').fill('key-1')
	await closeByEscape(settings)
}

/**
 * Sets up a provider by signing in at a site, with three counted clicks: the site's name, the
 * login button, and the closing of the window.
 */
async function withAccount({ app, page, locale, click }: Newcomer): Promise<void> {
	const site = await startWebSite('doubao')
	const models = [{ modelId: 'seedream-5.0-flash', caps: ['Image'] }]
	// Saved before the site is chosen, so that the app signs in at the local server. It is a call,
	// not a click, and stays out of the count.
	await call(page, 'providers.upsert', { id: 'doubao-web', type: 'doubao-web', apiHost: site.url, models })
	await click(press(page, siteName('doubao-web', locale)))
	await sees(page, translateFor(locale, 'provider.session.signIn.open'))
	const window = await accountPage(app.userData, '#entrance:not([hidden])')
	await window.locator('#name').fill('mei')
	// This label is Chinese in the en-US case too, unlike the labels that go through translateFor.
	await click(press(window, '登录'))
	await window.waitForSelector('#chat:not([hidden])')
	await click(window.browser().close())
}

// Five clicks are common to all cases: next, sample, login, the button in the browser, and the
// refusal of telemetry. A key adds two and makes 7, an account adds three and makes 8, and the
// change to English makes 9.
test.each([
	['a key at hand', 'zh-CN', withKey, 7],
	['an account at a site', 'zh-CN', withAccount, 8],
	['an account at a site', 'en-US', withAccount, 9],
] as const)('a newcomer with %s has a first picture after few clicks (%s)', async (_, locale, getProvider, count) => {
	const system = systemBrowser(newUserData())
	const app = await startApp({ env: system.env })
	const page = await app.page()
	let clicks = 0
	// Counts after the click has succeeded. A click that fails rejects here and ends the test.
	const click = async (doing: Promise<unknown>) => {
		await doing
		clicks++
	}
	if (locale === 'en-US') await click(press(page, 'English (US)'))
	await click(press(page, translateFor(locale, 'onboarding.next')))
	// After this click the tour continues by itself.
	await click(press(page, translateFor(locale, 'onboarding.guide.sample.seed')))
	await getProvider({ app, page, locale, click })
	await click(press(page, translateFor(locale, 'onboarding.login.button')))
	const browser = await newBrowserPage()
	const url = await system.openedUrl()
	// The login page gets the bare language, for example `lang=zh` for zh-CN.
	expect(url).toContain(`lang=${locale.slice(0, 2)}`)
	await browser.goto(url)
	await browser.type('[name=name]', 'Mei')
	await browser.type('[name=email]', 'mei@example.com')
	await click(browser.click('button'))
	await click(press(page, translateFor(locale, 'telemetry.consent.deny')))
	// The tour has to leave the caret in the prompt by itself. A click to get there would raise
	// the count, and Enter without the focus would not reach the field.
	await page.waitForFunction(() => document.activeElement?.matches('.prompt-bar textarea'))
	await page.keyboard.press('Enter')
	await page.waitForSelector(`${SAMPLE_NODE} img`, { timeout: 60_000 })
	expect(clicks).toBe(count)
})

test('in the smallest window, title and "Continue" keep their places through the tour', async () => {
	const page = await (await startApp()).page()
	await page.setViewport({ width: 960, height: 600 })
	// Gives top and right edge of the title and of "Continue". The elements come in document
	// order, so index 0 is the title as long as it stands before the buttons.
	const places = () =>
		page.$$eval('h1, main button', (found) =>
			found
				.filter(({ textContent }, index) => index === 0 || textContent === '继续')
				.map((element) => [element.getBoundingClientRect().top, element.getBoundingClientRect().right]),
		)
	await sees(page, '1 / 5')
	const first = await places()
	// Without this check two empty lists would be equal below, and the test would pass with
	// nothing on the page.
	expect(first).toHaveLength(2)
	for (const step of [2, 3]) {
		await press(page, '继续')
		await sees(page, `${step} / 5`)
		expect(await places()).toEqual(first)
	}
})
