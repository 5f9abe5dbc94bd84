/*
 * Runs the app on Linux as if on a Mac, and checks links, windows, the end of the browser and
 * keys. `settingsOfMac` fills a user data folder with scripts for the browser and for osascript,
 * which note what they get in files beside them. Chromium hands a second start on the same profile
 * to the browser that is already running, and through this the first test reaches the app's
 * browser from outside. The keys are checked in the page alone.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { findChromium, profileArgs } from '../../main/shell/chromium'
import { settleUser } from './settledUser'
import { newUserData, openCanvas, spawnApp, startApp } from './startApp'
import { startDisplay } from './startDisplay'

/** Makes the app take this computer for a Mac. Packages still need their files for Linux. */
const MAC = `import modules from 'node:module'
const load = modules._extensions['.node']
modules._extensions['.node'] = (module, file) => load(module, file.replace('darwin', 'linux'))
Object.defineProperty(process, 'platform', { value: 'darwin' })
`

async function settingsOfMac(browser: string) {
	const userData = newUserData()
	const file = (name: string, text: string) => {
		writeFileSync(join(userData, name), text, { mode: 0o755 })
		return join(userData, name)
	}
	const written = (path: string) => (existsSync(path) ? readFileSync(path, 'utf8') : '')
	const CHROMIUM_PATH = file('Google Chrome', `#!/bin/sh\n${browser}`)
	const dialogs = file('osascript', '#!/bin/sh\necho "$*" >> "$0.asked"\n')
	// Every Node.js process that inherits this environment loads `mac.mjs` before its own code.
	const NODE_OPTIONS = `--import=${file('mac.mjs', MAC)}`
	return {
		userData,
		env: { DISPLAY: await startDisplay(), PATH: `${userData}:${process.env.PATH}`, CHROMIUM_PATH, NODE_OPTIONS },
		asked: () => written(`${dialogs}.asked`),
		opened: () => written(`${CHROMIUM_PATH}.opened`),
	}
}

/**
 * Stands for two browsers. That of the app stays when its last window is closed, as on macOS. That of the user, which
 * is started without a profile, only writes down what it is to open.
 */
const BROWSER = `case "$*" in
*--remote-debugging-pipe*)
	# With this option, the browser wouldn't stay.
	for word; do shift; [ "$word" = --disable-extensions ] || set -- "$@" "$word"; done
	exec '${findChromium()}' --keep-alive-for-test "$@" ;;
*--user-data-dir=*)
	[ -p "$0.held" ] && cat "$0.held"
	exec '${findChromium()}' "$@" ;;
esac
[ ! -e "$0.broken" ] && echo "$*" >> "$0.opened"
`

test('on a Mac the app gives away links of other programs, comes back by its icon, and ends with its browser', async () => {
	// The loop in BROWSER moves each argument from the front to the back, except the one it drops,
	// so their order stays.
	const { userData, env, opened } = await settingsOfMac(BROWSER)
	const app = await startApp({ userData, env })
	const address = (await app.page()).url()
	const pages = () => {
		const targets = app.browser.targets().filter((target) => target.type() === 'page')
		return targets.map((target) => target.url()).sort()
	}
	// macOS takes the app's browser for the user's own.
	const openInApp = (...addresses: string[]) =>
		execFileSync(env.CHROMIUM_PATH, [...profileArgs(join(userData, 'browser')), ...addresses], { env })

	const [lost, film] = ['http://127.0.0.1:9/lost', 'http://127.0.0.1:9/film']
	// While `.broken` exists, the script's last line fails, so the user's browser can't take the
	// link. The app logs this and `lost` stays a page of its own browser, which is why the lists
	// below contain it.
	writeFileSync(`${env.CHROMIUM_PATH}.broken`, '')
	openInApp(lost)
	await vi.waitFor(() => expect(app.log()).toContain('The other browser could not be started'), 10_000)
	rmSync(`${env.CHROMIUM_PATH}.broken`)
	openInApp(film)
	await vi.waitFor(() => expect(opened()).toBe(`${film}\n`), 10_000)
	await vi.waitFor(() => expect(pages()).toEqual([lost, address]), 10_000)

	await (await app.page()).close()
	openInApp()
	await (await app.page()).waitForSelector('#root *')
	await vi.waitFor(() => expect(pages()).toEqual([lost, address]), 10_000)

	// The last page closes while the app opens its window again.
	await (await app.page()).close()
	const held = `${env.CHROMIUM_PATH}.held`
	// A named pipe at `.held` stops the next start that has a profile but no debugging pipe: its
	// `cat` waits until a writer closes the pipe.
	execFileSync('mkfifo', [held])
	spawnApp({ userData, env })
	// Opening for writing waits for a reader, so from here the start is known to be stuck, and the
	// pages close while it is. Closing the pipe lets it go on.
	const opening = await open(held, 'w')
	for (const page of await app.browser.pages()) await page.close()
	await opening.close()
	await (await app.page()).waitForSelector('#root *')

	await app.browser.close()
	expect(await app.exit).toBe(0)
})

test('on a Mac a browser that ends before it shows a window has failed', async () => {
	const { userData, env, asked } = await settingsOfMac('exit 0')
	// Even a clean end of the browser, with code 0, has to make the app fail with 1.
	expect(await spawnApp({ userData, env }).exit).toBe(1)
	expect(asked()).toMatch(/the browser has ended/i)
})

test('on a Mac, Ctrl and Option move the caret, and Cmd closes windows but opens no tab', async () => {
	const userData = newUserData()
	settleUser(userData)
	const { page } = await openCanvas(userData)
	const reaching = await page.evaluate(() => {
		Object.defineProperty(navigator, 'platform', { value: 'MacIntel' })
		const presses = {
			'Option+←': { key: 'ArrowLeft', altKey: true },
			'Ctrl+E': { key: 'e', ctrlKey: true },
			'Cmd+W': { key: 'w', metaKey: true },
			'Ctrl+Cmd+F': { key: 'f', ctrlKey: true, metaKey: true },
			'Cmd+F': { key: 'f', metaKey: true },
			'Cmd+T': { key: 't', metaKey: true },
			'Cmd+P': { key: 'p', metaKey: true },
		}
		// `dispatchEvent` returns false when a listener called `preventDefault`, which works only
		// with `cancelable`. True means that the page leaves the key to the browser.
		const reachesBrowser = (press: KeyboardEventInit) =>
			document.body.dispatchEvent(new KeyboardEvent('keydown', { ...press, bubbles: true, cancelable: true }))
		return Object.entries(presses).flatMap(([name, press]) => (reachesBrowser(press) ? name : []))
	})
	// Cmd+F, Cmd+T and Cmd+P are missing here because the page holds them back.
	expect(reaching).toEqual(['Option+←', 'Ctrl+E', 'Cmd+W', 'Ctrl+Cmd+F'])
})
