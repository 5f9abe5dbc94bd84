/*
 * Walks through the storage tab of the settings and takes a screenshot of each state: before the
 * move, the question, the move under way, stopped, and with a broken canvas file. Apart from
 * waiting for texts and buttons it checks nothing; the pictures in /tmp are its result. Fixed
 * pauses set the pace, so they have to fit the delay in the gio script.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'vitest'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { PICTURE } from './vendors/pictures'

const pause = (ms: number) => new Promise((r) => setTimeout(r, ms))
test('look', async () => {
	const userData = newUserData()
	const tools = newUserData()
	const bin = newUserData()
	// Found first on the PATH, this gio moves its second argument into the bin folder. Half a
	// second per call keeps 1,234 files busy long enough to photograph the move and press stop.
	writeFileSync(join(tools, 'gio'), `#!/bin/sh\nsleep 0.5\nmv "$2" "${bin}/"`, { mode: 0o700 })
	// Puts the clock 40 days ahead, so that the files written just now count as old.
	writeFileSync(join(tools, 'ahead.cjs'), `const { now } = Date; Date.now = () => now() + 40 * 86400000`)
	mkdirSync(join(userData, 'assets'))
	for (let i = 0; i < 1234; i++) writeFileSync(join(userData, 'assets', `${crypto.randomUUID()}.png`), PICTURE.png)
	settleUser(userData, { nodes: [], edges: [] })
	const app = await startApp({
		userData,
		env: {
			...SETTLED_ENV,
			NODE_OPTIONS: `--require ${join(tools, 'ahead.cjs')}`,
			PATH: `${tools}:${process.env.PATH}`,
		},
	})
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	await call(page, 'windows.open', { role: 'settings', tab: 'storage' })
	const settings = await app.page('settings')
	await sees(settings, '1,234')
	const shot = async (name: string) => {
		await pause(400)
		await settings.screenshot({ path: `/tmp/unused-${name}.png` as never })
	}
	await shot('zh')
	await press(settings, '移到回收站')
	await shot('ask')
	await settings.locator('[role=alertdialog] ::-p-aria([name="移到回收站"][role="button"])').click()
	await pause(2500)
	await shot('moving')
	await press(settings, '停止')
	await pause(1500)
	await shot('stopped')
	// JSON that breaks off in the middle, so this canvas cannot be parsed.
	writeFileSync(join(userData, 'canvas-x.json'), '{"nodes": [{')
	// Leaves the storage tab and returns to it, now with the broken file in place.
	await call(page, 'windows.open', { role: 'settings', tab: 'about' })
	await pause(1000)
	await call(page, 'windows.open', { role: 'settings', tab: 'storage' })
	await pause(3000)
	await shot('doubt')
	await call(page, 'locale.set', 'en-US').catch(console.error)
	await settings.evaluate(() => {
		for (const k of Object.keys(localStorage)) console.log(k)
	})
	await shot('doubt-en')
	rmSync(join(userData, 'canvas-x.json'))
	writeFileSync(
		join(tools, 'gio'),
		`#!/bin/sh\necho 'gio: file:///x: Trashing on system internal mounts is not supported' >&2\nexit 1`,
		{ mode: 0o700 },
	)
	await call(page, 'themes.setPrefs', { appearance: 'light' }).catch(console.error)
	await pause(1000)
}, 120_000)
