/*
 * Checks the instance lock on a real folder and socket, with both starts played by this one
 * process.
 */
import { chmodSync, mkdtempSync, statSync } from 'node:fs'
import { connect } from 'node:net'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { takeInstanceLock } from './instanceLock'

test('the data folder is closed to others, and only a start of the app is heard on its socket', async () => {
	const folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'run-'))
	chmodSync(folder, 0o755)
	const heard: unknown[] = []
	// `push` returns the new length, so this is true and the second start counts as taken.
	const hear = (start: unknown) => heard.push(start) > 0
	const lock = await takeInstanceLock(folder, { args: [], hasDisplay: true }, hear)
	expect(statSync(folder).mode & 0o777).toBe(0o700)

	// `null` is valid JSON but has no `args`, so it is dropped just like text that can't be
	// parsed.
	for (const noise of ['hello\n', 'null\n']) {
		const socket = connect(join(folder, 'instance.sock'), () => socket.write(noise))
		await new Promise((resolve) => socket.once('close', resolve))
	}
	const second = { args: ['--open'], hasDisplay: false }
	expect(await takeInstanceLock(folder, second, hear)).toBeUndefined()
	expect(heard).toEqual([second])
	lock?.release()
})
