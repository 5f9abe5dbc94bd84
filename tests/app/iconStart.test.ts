import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { newUserData, spawnApp, startApp } from './startApp'
import { startDisplay } from './startDisplay'

test('where no browser can open the app’s data, a box says what to install, also on a system without a language', async () => {
	const folder = newUserData()
	const program = (name: string, script: string) => {
		writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o700 })
		return join(folder, name)
	}
	program('zenity', `[ "$LC_ALL" ] || exit 255\nfor word; do printf '%s\\n' "$word"; done > "$0.asked"`)
	const snap = program('chromium', 'exec /snap/bin/chromium "$@"')
	const env = { LC_ALL: '', PATH: `${folder}:${process.env.PATH}`, CHROMIUM_PATH: snap }
	expect(await spawnApp({ env }).exit).toBe(1)
	const box = readFileSync(join(folder, 'zenity.asked'), 'utf8')
	expect(box).toMatch(/--text=Vellora needs Google Chrome .*\n\nVellora 需要/)
})

test('an app without a display makes way for one that people can see', async () => {
	const unseen = await startApp()
	await unseen.page()
	const seen = await startApp({ userData: unseen.userData, env: { DISPLAY: await startDisplay() } })
	expect(await unseen.exit).toBe(0)
	await seen.page()
	expect(seen.log()).not.toContain('There is no display')
})
