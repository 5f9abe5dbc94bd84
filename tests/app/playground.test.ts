import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { answerDialogs } from './answerDialogs'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'

const editor = (page: Page) => page.locator('[aria-label="插件代码"]')
/** Each window says which code it runs. */
const marks = (text: string) =>
	`document.body.dataset.ran = '${text}'\napi.onUnload(() => { delete document.body.dataset.ran })`
const ran = (page: Page) => page.evaluate(() => document.body.dataset.ran)

test('what is typed in the playground runs in both windows, the newest last, and an endless loop costs a restart', async () => {
	const userData = newUserData()
	settleUser(userData)
	const dialogs = answerDialogs()
	dialogs.agree(false)
	const env = { ...SETTLED_ENV, PATH: dialogs.path }
	const app = await startApp({ userData, env })
	const page = await app.page()
	await page.locator(OPEN_CANVAS).wait()
	await call(page, 'windows.open', 'plugins')
	const manager = await app.page('plugins')
	await press(manager, '热重载试验场', 'tab')
	await sees(page, 'Hot-reload execution #1')

	for (const text of ['one', 'two', 'three']) {
		await editor(manager).fill(marks(text))
		await press(manager, '热重载')
	}
	await sees(manager, '热重载成功')
	for (const window of [page, manager]) await expect.poll(() => ran(window)).toBe('three')

	await editor(manager).fill('if (true {')
	await sees(manager, '热重载出错')
	expect(await ran(page)).toBeUndefined()
	await editor(manager).fill(marks('kept'))
	await sees(manager, '热重载成功')
	await press(manager, '保存插件')
	await sees(manager, 'My Hot Automator')

	await press(manager, '热重载试验场', 'tab')
	await editor(manager).fill('while (true) {}')
	await vi.waitFor(() => expect(app.log()).toContain('unresponsive'), 60_000)
	app.process.kill('SIGKILL')
	await app.exit

	const again = await startApp({ userData, env })
	const pageAgain = await again.page()
	await pageAgain.locator(OPEN_CANVAS).wait()
	expect(await call(pageAgain, 'plugins.listEnabled')).toEqual([])
	expect(existsSync(join(userData, 'plugins/my-hot-automator/main.js'))).toBe(true)
})
