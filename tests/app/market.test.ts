/*
 * Shows two plugin READMEs in the market tab of the plugin window, one ordinary and one that is
 * costly to format. A local code host serves both, and the app is pointed at it through its
 * environment.
 */
import { expect, test } from 'vitest'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { startCodeHost } from './vendors/codeHost'

test('a README is shown as its author has formatted it, and as plain text when that would hold the window', async () => {
	const host = await startCodeHost()
	// The second text is 48,000 characters of emphasis marks that never pair up, a hard case for a
	// Markdown parser.
	for (const [id, readme] of [
		['honest', 'Works **well** &amp; fast.'],
		['endless', '*a_ '.repeat(12_000)],
	] as const) {
		host.publish({ repo: `mei/${id}`, manifest: { id, name: `An ${id} one`, version: '1.0.0', main: 'main.js' } })
		host.readmes.set(`mei/${id}`, readme)
	}
	const userData = newUserData()
	settleUser(userData)
	const app = await startApp({ userData, env: { ...SETTLED_ENV, ...host.env } })
	const main = await app.page()
	await main.locator(OPEN_CANVAS).wait()
	await call(main, 'windows.open', 'plugins')
	const manager = await app.page('plugins')
	await press(manager, '市场', 'tab')
	await press(manager, 'An honest one')
	await manager.waitForSelector('strong')
	expect(await manager.$eval('strong', ({ parentElement }) => parentElement?.textContent)).toBe('Works well & fast.')
	await press(manager, '返回列表')
	await press(manager, 'An endless one')
	// The marks themselves are visible, which shows that the text was left unformatted.
	await sees(manager, '*a_ *a_')
})
