/*
 * Runs `prepareProfile` against a live process, a `sleep` that poses as a browser with the profile
 * `own`. Both locks name this computer and that process, so only the path in its arguments decides
 * which lock goes.
 */
import { spawn } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, symlinkSync } from 'node:fs'
import { hostname } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { prepareProfile } from './chromium'

test('only the lock of a browser that runs with the profile stays, also if the system has no letter "ü"', () => {
	vi.stubEnv('LC_ALL', 'C')
	const folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'Jürgen-'))
	const profileOf = (name: string) => join(folder, name)
	// `argv0` takes the place of the program's name in the arguments that `ps` prints.
	const browser = spawn('sleep', ['60'], { argv0: `browser --user-data-dir=${profileOf('own')}` })
	onTestFinished(() => void browser.kill())
	for (const name of ['own', 'copied']) {
		mkdirSync(profileOf(name))
		symlinkSync(`${hostname()}-${browser.pid}`, join(profileOf(name), 'SingletonLock'))
		prepareProfile(profileOf(name))
	}
	expect(readdirSync(profileOf('own'))).toContain('SingletonLock')
	expect(readdirSync(profileOf('copied'))).not.toContain('SingletonLock')
})
