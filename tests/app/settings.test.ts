/*
 * Opens the settings window beside the canvas window and checks that a choice made in one takes
 * effect in the other. `startSettled` stores a board with a single node, opens the canvas, and
 * returns the app with two additions: the canvas page and a reader for stored files.
 * `page('settings')` then gives the second window. Effects are looked for in the canvas document,
 * in the user data folder, or in both.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { call, press } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'

/** Clicks a text. This is used for controls that have no name of their own. */
const pressText = (page: Page, text: string) => page.locator(`::-p-text(${text})`).click()

async function startSettled() {
	const userData = newUserData()
	settleUser(userData, {
		nodes: [{ id: 'n', type: 'text', label: 'Opening', x: 0, y: 0, width: 300, height: 200, layerId: 'base' }],
		edges: [],
		layers: [{ id: 'base', name: 'Base', visible: true, locked: false, color: '#fff' }],
		activeLayerId: 'base',
	})
	const { app, page: canvas } = await openCanvas(userData)
	// The file is read again at each call, so a test can poll it until the app has written it.
	const stored = (name: string) => JSON.parse(readFileSync(join(userData, name), 'utf8'))
	return { ...app, canvas, stored }
}

test('look, accent, glow and language change in the canvas window too, at once', async () => {
	const { canvas, page } = await startSettled()
	await press(canvas, '设置')
	const settings = await page('settings')
	// The condition is sent as source text and runs in the canvas page, so it cannot use variables
	// from here.
	const root = (holds: (root: HTMLElement) => boolean) => canvas.waitForFunction(`(${holds})(document.documentElement)`)

	await press(settings, '外观', 'tab')
	await press(settings, '浅色')
	await root((html) => !html.classList.contains('dark'))
	await press(settings, '深色')
	await press(settings, '翡翠绿')
	await root((html) => html.classList.contains('dark') && html.style.getPropertyValue('--primary').includes('0.7 0.14'))
	await pressText(settings, '选中节点发光')
	await root((html) => !html.hasAttribute('data-node-glow'))

	await press(settings, '关于', 'tab')
	await press(settings, '语言', 'combobox')
	await press(settings, 'English (US)', 'option')
	// The button had the name `设置` before. Its English name shows that the other window was
	// translated without a restart.
	await canvas.waitForSelector('::-p-aria([name="Settings"][role="button"])')
})

test('the canvas is emptied after two questions, and only then the window closes', async () => {
	const { canvas, page, stored } = await startSettled()
	await press(canvas, '设置')
	const settings = await page('settings')
	await press(settings, '画布存储', 'tab')

	await press(settings, '重置画布')
	await settings.waitForSelector('[role=alertdialog]')
	// Leaving the first question must cost nothing: the one node is still on the canvas
	// afterwards.
	await settings.keyboard.press('Escape')
	await settings.waitForSelector('[role=alertdialog]', { hidden: true })
	expect(await canvas.$$('[data-node-id]')).toHaveLength(1)

	// The listener is set before the clicks, as the event could otherwise pass unheard.
	const closed = new Promise((resolve) => settings.once('close', resolve))
	await press(settings, '重置画布')
	// The button in the dialog has the same name as the one that opened it, so the search is
	// limited to the dialog.
	await settings.locator('[role=alertdialog] ::-p-aria([name="重置画布"][role="button"])').click()
	await settings.locator('[role=alertdialog] ::-p-aria([name="清空画布"][role="button"])').click()
	await closed
	// Read without waiting, so the emptied board must be on the disk by the time the window is
	// gone. The layer stays.
	expect(stored('canvas-default-canvas.json')).toMatchObject({ nodes: [], layers: [{ id: 'base' }] })
	await canvas.waitForSelector('[data-node-id]', { hidden: true })
})

test('a window opens on the tab that is asked for; statistics are a choice; who signs out leaves the canvas', async () => {
	const { canvas, page, stored } = await startSettled()
	const openOn = (tab: string) => call(canvas, 'windows.open', { role: 'settings', tab })
	await openOn('account')
	const settings = await page('settings')
	await pressText(settings, '帮助改进 Vellora')
	// `settleUser` stored `false`, so `true` can only come from this press.
	await vi.waitFor(() => expect(stored('telemetry.json').consented).toBe(true), 15_000)
	// The window is already open and the same page is used further. A tab that doesn't exist leads
	// to `关于`.
	await openOn('unheard-of')
	await settings.waitForSelector('::-p-aria([name="关于"][role="tab"])[aria-selected=true]')
	await openOn('account')
	await press(settings, '退出登录')
	await canvas.waitForSelector('::-p-text(欢迎回来)')
})
