/*
 * Checks the life of the app as a process and the borders of its window. The tests start, kill,
 * crash and quit real instances and then look at exit codes, logs, leftover processes and open
 * pages. `processesOf` finds the processes that belong to a folder, so tests with folders of their
 * own don't count each other's. Two tests watch the browser itself: one has it log its network
 * activity, the other traces its drawing.
 */
import { readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { findChromium } from '../../main/shell/chromium'
import { call } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas, processesOf, spawnApp, startApp } from './startApp'

test('a second start hands over to the first, and no start leaves a process behind', async () => {
	const first = await startApp()
	const page = await first.page()
	// The same user data folder is what makes this a second start of the same app.
	const second = spawnApp({ userData: first.userData })
	expect(await second.exit).toBe(0)
	expect(second.log()).toContain('[vellora] Another Vellora instance is already running — quitting.')
	await page.keyboard.down('Control')
	// The app ends during this key press, so its promise may fail. The exit code is awaited
	// instead.
	page.keyboard.press('q').catch(() => {})
	expect(await first.exit).toBe(0)
	expect(processesOf(first.userData)).toEqual([])
})

test('a killed main process takes its browser with it, and the next start opens the same address', async () => {
	// The folder made inside this one has a name of 24 characters, which take 72 bytes in UTF-8.
	const folder = newUserData()
	// The path has few characters but too many bytes for a socket.
	const userData = join(folder, '电影'.repeat(12))
	const first = await startApp({ userData })
	const address = (await first.page()).url()
	first.process.kill('SIGKILL')
	// `SIGKILL` leaves the main process no chance to clean up, so the browser has to end by
	// itself, which may take a moment.
	await vi.waitFor(() => expect(processesOf(folder)).toEqual([]), { timeout: 10_000 })
	// The lock that is left if the app was killed and the computer was renamed after that.
	const lock = join(userData, 'browser/SingletonLock')
	// A link cannot be created over an existing one. The target of Chromium's lock names a
	// computer and a process; here it names a computer other than this one.
	rmSync(lock, { force: true })
	symlinkSync('another-computer-1', lock)
	const again = await startApp({ userData })
	// Storage in a browser belongs to an origin, so another address would hide what the page had
	// stored.
	expect((await again.page()).url()).toBe(address)
})

test('a page cannot leave the app, whatever is dropped on it, and a crashed renderer comes back', async () => {
	const app = await startApp()
	const page = await app.page()
	const address = page.url()
	await page.evaluate(() => location.assign('https://example.com/'))
	const refused = '[window] blocked navigation to a non-app URL: https://example.com/'
	await vi.waitFor(() => expect(app.log()).toContain(refused), 10_000)
	const session = await page.createCDPSession()
	const file = join(app.userData, 'picture.svg')
	writeFileSync(file, '<svg xmlns="http://www.w3.org/2000/svg"/>')
	const link = { mimeType: 'text/uri-list', data: 'http://127.0.0.1:9/page' }
	// A file and a link are dropped in turn, since a browser would by default open either.
	for (const dropped of [{ items: [], files: [file] }, { items: [link] }]) {
		const data = { ...dropped, dragOperationsMask: 1 }
		for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
			await session.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data })
	}
	await call(page, 'counter.get')
	// The targets of the whole browser are searched, because a drop could also open a new tab and
	// leave this page where it is.
	const opened = app.browser.targets().map((target) => target.url())
	expect(opened.filter((url) => /^file:|127\.0\.0\.1:9/.test(url))).toEqual([])
	expect(page.url()).toBe(address)

	// The crashed page may never answer this command, so it is not awaited.
	session.send('Page.crash').catch(() => {})
	await vi.waitFor(() => expect(app.log()).toContain('[window] render-process-gone:'), 10_000)
	// `app.page()` is asked again at each try, as the page from before the crash is of no use any
	// more.
	await vi.waitFor(async () => expect(await call(await app.page(), 'counter.get')).toBe(0), 10_000)
})

test('no host of a link is looked up before somebody presses it, and no dictionary for a field of a plugin', async () => {
	const userData = newUserData()
	const lookups = join(userData, 'lookups.json')
	const browser = join(userData, 'chromium')
	// The script passes its arguments on to the real browser and adds a network log. `exec`
	// replaces the shell, so the process the app started is the browser itself.
	writeFileSync(browser, `#!/bin/sh\nexec '${findChromium()}' "$@" --log-net-log='${lookups}'\n`, { mode: 0o755 })
	const text = { type: 'prompt', x: 0, y: 0, width: 300, height: 200 }
	const data = { text: 'See [the scene](https://mara-dies.example/)', mode: 'display' }
	settleUser(userData, { nodes: [{ id: 'a', ...text, data }], edges: [] })
	const { app, page } = await openCanvas(userData, { CHROMIUM_PATH: browser })
	// Resting on a link is a moment at which a browser may look up its host in advance.
	await page.locator('a[href*="mara-dies"]').hover()
	// The browser downloads a dictionary only for fields whose spelling it checks.
	const isChecked = () => document.body.appendChild(document.createElement('textarea')).spellcheck
	expect(await page.evaluate(isChecked)).toBe(false)
	await app.quit()
	// The log is read after quitting, when the browser has finished writing it.
	expect(readFileSync(lookups, 'utf8').includes('mara-dies')).toBe(false)
})

test('a window that nobody touches comes to rest', async () => {
	const page = await (await startApp()).page()
	const framesOfASecond = async () => {
		await page.tracing.start({ categories: ['devtools.timeline'] })
		await pause(1_000)
		const trace = Buffer.from((await page.tracing.stop())!).toString()
		// Splitting at the name gives one piece more than there are matches: no match makes 1 - 1
		// = 0 frames.
		return trace.split('"name":"PrePaint"').length - 1
	}
	// Early seconds may still draw. One whole second without a frame is enough, if it comes within
	// 20 seconds.
	await vi.waitFor(async () => expect(await framesOfASecond()).toBe(0), 20_000)
})
