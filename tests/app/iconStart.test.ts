/*
 * Starts the app as a click on its icon would, and checks how each launch ends. Shell scripts in a
 * folder at the front of PATH take the place of zenity and leave files that show what they were
 * asked. Where a test starts the app twice, both launches share one user data folder, through
 * which the later one meets the earlier.
 */
import { existsSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { connect } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { findChromium } from '../../main/shell/chromium'
import { attach, newUserData, spawnApp, startApp } from './startApp'
import { startDisplay } from './startDisplay'

test('where no browser can open the app’s data, a box says what to install, also on a system without a language', async () => {
	const folder = newUserData()
	const program = (name: string, script: string) => {
		writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o700 })
		return join(folder, name)
	}
	// This zenity refuses to run unless its locale uses UTF-8. The app runs with LC_ALL=C, so it
	// has to give the box another locale, or no `.asked` file is written and the read below
	// throws.
	program(
		'zenity',
		`[ "$(locale charmap)" = UTF-8 ] || exit 255\nfor word; do printf '%s\\n' "$word"; done > "$0.asked"`,
	)
	const snap = program('chromium', 'exec /snap/bin/chromium "$@"')
	const env = { LC_ALL: 'C', PATH: `${folder}:${process.env.PATH}`, CHROMIUM_PATH: snap }
	expect(await spawnApp({ env }).exit).toBe(1)
	const box = readFileSync(join(folder, 'zenity.asked'), 'utf8')
	expect(box).toMatch(/--text=Vellora needs Google Chrome .*\n\nVellora 需要/)
})

test('who installs the browser while the box stands can open the app, and put the box away later', async () => {
	const userData = newUserData()
	const zenity = join(userData, 'zenity')
	// Writes `.asked` once the box is up, then stands until the test creates `.read`.
	writeFileSync(zenity, '#!/bin/sh\ntouch "$0.asked"; until [ -e "$0.read" ]; do sleep 0.1; done\n', { mode: 0o700 })
	const CHROMIUM_PATH = join(userData, 'chromium')
	const env = { PATH: `${userData}:${process.env.PATH}`, CHROMIUM_PATH }
	const first = spawnApp({ userData, env, args: ['--remote-debugging-port=0'] })
	await vi.waitFor(() => expect(existsSync(`${zenity}.asked`)).toBe(true), 10_000)
	symlinkSync(findChromium(), CHROMIUM_PATH)
	const again = await startApp({ userData, env })
	await again.page()
	writeFileSync(`${zenity}.read`, '')
	// The two seconds win the race only if the first app outlives its closed box; an exit would
	// win with its code.
	await expect(Promise.race([first.exit, sleep(2_000, 'still open')])).resolves.toBe('still open')
})

test('an app without a display makes way for one that people can see', async () => {
	const unseen = await startApp()
	await unseen.page()
	const seen = await startApp({ userData: unseen.userData, env: { DISPLAY: await startDisplay() } })
	expect(await unseen.exit).toBe(0)
	await seen.page()
	expect(seen.log()).not.toContain('There is no display')
})

test('a double click on the icon opens one window', async () => {
	const userData = newUserData()
	spawnApp({ userData, args: ['--remote-debugging-port=0'] })
	const secondClick = () =>
		new Promise<string>((answered, failed) => {
			// Until the app listens, connecting fails and rejects the promise, and `waitFor`
			// clicks again a millisecond later.
			const socket = connect(join(userData, 'instance.sock'), () => socket.write('{"args":[]}\n'))
			socket.once('data', (answer) => answered(String(answer))).once('error', failed)
		})
	// The second click comes before the app has opened its window.
	expect(await vi.waitFor(secondClick, { timeout: 10_000, interval: 1 })).toBe('taken')
	const { browser, page } = await attach(userData)
	await page()
	// A second window would need a moment to appear, so a count taken at once could miss it.
	await sleep(500)
	expect(await browser.pages()).toHaveLength(1)
})
