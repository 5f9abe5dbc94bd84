/*
 * Follows themes through the windows of the running app by reading the CSS variables that each
 * page really uses. The first test installs a theme from a local code host, restarts the app,
 * updates the theme and removes it. The second saves the current look as a theme and compares all
 * colours and metrics before and after. Changes are checked in two windows, since a theme has to
 * reach both.
 */
import type { Page } from 'puppeteer-core'
import { expect, test } from 'vitest'
import { THEME_COLOR_TOKENS, THEME_METRIC_NAMES } from '../../packages/shared'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { startCodeHost } from './vendors/codeHost'

/** The value of a CSS variable of the theme in this page. */
const shownValue = (page: Page, name: string) =>
	page.evaluate((name) => getComputedStyle(document.documentElement).getPropertyValue(`--${name}`), name)

/**
 * Two releases differ just in version and background, so the background colour tells which one a
 * page shows.
 */
const midnight = (version: string, background: string) => ({
	repo: 'mei/midnight',
	manifest: { id: 'midnight', name: 'Midnight', version, theme: { files: ['theme.json'] } },
	files: { 'theme.json': JSON.stringify({ appearance: 'dark', colors: { background } }) },
})

test('somebody finds a theme, puts it on, keeps it through a restart and an update, and removes it', async () => {
	const host = await startCodeHost()
	host.publish(midnight('1.0.0', '#0b1026'))
	const userData = newUserData()
	settleUser(userData)
	const open = async () => {
		const app = await startApp({ userData, env: { ...SETTLED_ENV, ...host.env } })
		const main = await app.page()
		await main.locator(OPEN_CANVAS).wait()
		return { app, main }
	}
	const openThemes = async ({ app, main }: Awaited<ReturnType<typeof open>>) => {
		await press(main, '插件管理 (P)')
		const manager = await app.page('plugins')
		await press(manager, '主题', 'tab')
		return manager
	}
	const first = await open()
	const manager = await openThemes(first)
	await press(manager, '安装')
	await press(manager, '确认安装')
	await press(manager, '应用到深色')
	await press(manager, '切换到深色')
	// The new colour may reach the two windows at different moments, so each one is polled.
	for (const page of [first.main, manager]) await expect.poll(() => shownValue(page, 'background')).toBe('#0b1026')
	await first.app.quit()

	// Version 1.1.0 comes out while the app is closed. After the restart the old colour must still
	// be there, until the update is confirmed by hand.
	host.release(midnight('1.1.0', '#102030'))
	const second = await open()
	expect(await shownValue(second.main, 'background')).toBe('#0b1026')
	const reopened = await openThemes(second)
	await press(reopened, '更新 v1.0.0 → v1.1.0')
	await press(reopened, '确认安装')
	for (const page of [second.main, reopened]) await expect.poll(() => shownValue(page, 'background')).toBe('#102030')

	await press(reopened, '卸载「Midnight」（从磁盘移除，插件数据也会删除）')
	await press(reopened, '卸载')
	await sees(reopened, '安装')
	// With the theme gone, the background is no longer the hex colour it set but one written in
	// oklch.
	for (const page of [second.main, reopened]) await expect.poll(() => shownValue(page, 'background')).toMatch(/^oklch/)
}, 120_000)

test('a look that is saved as a theme changes nothing on screen', async () => {
	const userData = newUserData()
	settleUser(userData)
	const app = await startApp({ userData, env: SETTLED_ENV })
	const main = await app.page()
	await call(main, 'windows.open', { role: 'settings', tab: 'appearance' })
	const settings = await app.page('settings')
	const violet = await shownValue(main, 'primary')
	await press(settings, '琥珀')
	// The new accent must have arrived before the look is recorded, or the comparison would start
	// from the old one.
	await expect.poll(() => shownValue(main, 'primary')).not.toBe(violet)
	const looks = () =>
		Promise.all(
			[main, settings].flatMap((page) =>
				[...THEME_COLOR_TOKENS, ...THEME_METRIC_NAMES].map((name) => shownValue(page, name)),
			),
		)
	const before = await looks()
	await press(settings, '存为主题')
	await settings.keyboard.type('Amber evening')
	await settings.keyboard.press('Enter')
	await sees(settings, '已创建并启用')
	// Without this wait the comparison could pass simply because the new theme was not on yet.
	await main.waitForSelector('html[data-theme="amber-evening"]')
	expect(await looks()).toEqual(before)
})
