/*
 * Types plugin code into the editor of the plugin window and watches it run there and in the
 * window with the canvas. The code marks the body of the page, and the mark is read back from each
 * window. The first test follows code from trial to saved plugin, across a restart with the same
 * user data. The second lets the code block both windows and checks what is left after they have
 * started anew.
 */
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { answerDialogs } from './answerDialogs'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'

const EDITOR = '[aria-label="插件代码"]'
/** Replaces the code in the editor. `fill` of a locator would empty the field without telling the page. */
async function write(page: Page, code: string): Promise<void> {
	await page.locator(EDITOR).click()
	await page.keyboard.down('Control')
	await page.keyboard.press('a')
	await page.keyboard.up('Control')
	// Inserts the whole text at once in place of the selection, without a key press for each
	// letter.
	await page.keyboard.sendCharacter(code)
}
/** A plugin that marks each window with this text while it runs. */
const marks = (text: string) =>
	`document.body.dataset.ran = '${text}'\napi.onUnload(() => { delete document.body.dataset.ran })`
/** The ids of the enabled plugins, without those that the app installs by itself. */
async function enabled(page: Page): Promise<string[]> {
	const plugins = await call<{ id: string }[]>(page, 'plugins.listEnabled')
	return plugins.map(({ id }) => id).filter((id) => !id.startsWith('vellora.'))
}
/**
 * Gives undefined if no marking plugin runs, since onUnload removes the mark.
 */
const ran = (page: Page) => page.evaluate(() => document.body.dataset.ran)

/**
 * Gets a new folder by default. The folder of an earlier app can be passed to see what outlives a
 * restart.
 */
async function openPlayground(userData = newUserData()) {
	settleUser(userData)
	const dialogs = answerDialogs()
	dialogs.agree(true)
	const app = await startApp({ userData, env: { ...SETTLED_ENV, PATH: dialogs.path } })
	const page = await app.page()
	await page.locator(OPEN_CANVAS).wait()
	await call(page, 'windows.open', 'plugins')
	const manager = await app.page('plugins')
	await press(manager, '热重载试验场', 'tab')
	await sees(page, '次热重载运行')
	return { app, page, manager }
}

test('what is typed runs in both windows, the newest last, and only what is saved outlives the app', async () => {
	const { app, page, manager } = await openPlayground()
	// Doesn't wait for one version to run before the next is typed, so a slow earlier start could
	// overtake a later one.
	for (const text of ['one', 'two', 'three']) {
		await write(manager, marks(text))
		await press(manager, '热重载')
	}
	for (const window of [page, manager]) await expect.poll(() => ran(window)).toBe('three')
	// This code can't be parsed. The mark has to vanish as well, which shows that the previous
	// version was unloaded and does not run on beside the error.
	await write(manager, 'if (true {')
	await sees(manager, '热重载出错')
	await expect.poll(() => ran(page)).toBeUndefined()

	await write(manager, marks('kept'))
	await press(manager, '保存插件')
	await manager.waitForSelector(EDITOR, { hidden: true })
	await press(manager, '热重载试验场', 'tab')
	await manager.locator('[aria-label="插件名称…"]').fill('Mere Trial')
	await sees(manager, '热重载成功')
	// The first id belongs to the saved plugin, the second to the trial that runs under its new
	// name.
	await expect.poll(() => enabled(page)).toEqual(['my-hot-automator', 'mere-trial'])
	const data = { runs: 3 }
	// Stored for the trial before the restart, and compared again after the plugin of that name
	// has been replaced.
	await call(page, 'plugins.dataSet', { pluginId: 'mere-trial', data })
	await app.quit()
	const { page: pageAgain, manager: managerAgain } = await openPlayground(app.userData)
	// The next plugin gets a new name, so that it doesn't replace the saved one.
	expect(await managerAgain.$eval('[aria-label="插件名称…"]', (field) => (field as HTMLInputElement).value)).toBe(
		'My Hot Automator 2',
	)
	// The trial mere-trial is no longer enabled after the restart. The second id is the trial that
	// the new playground runs.
	expect(await enabled(pageAgain)).toEqual(['my-hot-automator', 'my-hot-automator-2'])

	// A plugin is only replaced if the user enters its name.
	const name = managerAgain.locator('[aria-label="插件名称…"]')
	// Reads the last part of the version, so 1.0.4 gives 4.
	const patch = async () => {
		const { version } = await call<{ version: string }>(pageAgain, 'plugins.getManifest', 'mere-trial')
		return Number(version.split('.')[2])
	}
	const before = await patch()
	await write(managerAgain, marks('anew'))
	await name.fill('Mere Trial')
	await sees(managerAgain, '点击「保存插件」会替换它')
	// Typing the name only brings the warning. The version may rise only once the plugin is saved,
	// and then by exactly one.
	expect(await patch()).toBe(before)
	await press(managerAgain, '保存插件')
	await expect.poll(() => ran(pageAgain)).toBe('anew')
	expect(await patch()).toBe(before + 1)
	expect(await call(pageAgain, 'plugins.dataGet', 'mere-trial')).toEqual(data)
	await press(managerAgain, '热重载试验场', 'tab')
	// The demo plugin has this id, so the name is refused even when the user presses save.
	await name.fill('minidemo')
	await press(managerAgain, '保存插件')
	await sees(managerAgain, '请换一个名称')

	// All names without Latin letters have the same id.
	await name.fill('甲')
	await press(managerAgain, '保存插件')
	await managerAgain.waitForSelector(EDITOR, { hidden: true })
	await press(managerAgain, '热重载试验场', 'tab')
	await name.fill('乙')
	await sees(managerAgain, '已经有名为「甲」的插件，点击「保存插件」会替换它')
}, 120_000)

test('an endless loop costs a fresh start of the windows, not what was typed', async () => {
	const { app, page, manager } = await openPlayground()
	await write(manager, 'while (true) {}')
	// The typed code runs in two windows, so both renderers have to end. Without a match the
	// result is null, which counts as not yet.
	const isBack = (log: string) => log.match(/render-process-gone/g)?.length === 2
	// The app needs time to notice that a window is stuck, hence the long wait.
	await vi.waitFor(() => expect(isBack(app.log())).toBe(true), { timeout: 80_000, interval: 500 })
	await page.locator(OPEN_CANVAS).setTimeout(30_000).wait()
	await press(manager, '热重载试验场', 'tab')
	expect(await manager.$eval(EDITOR, (field) => (field as HTMLTextAreaElement).value)).toBe('while (true) {}')
	// The trial must not stay enabled, or the fresh windows would run the loop again.
	expect(await enabled(page)).toEqual([])
}, 150_000)
