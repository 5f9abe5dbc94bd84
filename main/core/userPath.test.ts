/*
 * Writes small shell scripts that play the login shell or a tool, and checks which `PATH`,
 * variables and programs the app finds with them. `userPath` remembers the first environment it
 * has read, so the tests import a new copy of the module through `readAfresh` instead of sharing
 * one.
 */
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { userDataDir } from './paths'

const inFolder = (...names: string[]) => join(userDataDir, ...names)
function writeProgram(path: string, script: string, mode = 0o755): string {
	mkdirSync(join(path, '..'), { recursive: true })
	writeFileSync(path, `#!/bin/sh\n${script}\n`)
	chmodSync(path, mode)
	return path
}
const readAfresh = async () => {
	vi.resetModules()
	return await import('./userPath')
}

// An app that is started by its icon gets a PATH like this.
beforeEach(() => {
	vi.stubEnv('PATH', '/usr/bin:/bin')
	return () => vi.unstubAllEnvs()
})

test('started from an icon, the app finds what only the login shell knows of', async () => {
	const tool = writeProgram(inFolder("mei's tools", 'ffmpeg-of-mei'), 'echo "$PATH"')
	// The `::` holds an empty folder, which is dropped, and `/bin` is in both paths but kept once,
	// at its first place. `VENDOR` is set on both sides to show that the app's own value wins.
	const exports = `export PATH="${join(tool, '..')}::/bin" GEMINI_API_KEY=key-1 VENDOR=theirs`
	// The script gets `-ilc` and the command as arguments. `shift` drops the first, so `eval` runs
	// the command. `Welcome` lands before the marker and is cut off, and the background `sleep`
	// holds the output pipe open after the shell's end.
	const startUp = `echo Welcome; echo trouble >&2; sleep 3 & ${exports}; shift; eval "$1"`
	vi.stubEnv('VENDOR', 'ours')
	vi.stubEnv('SHELL', writeProgram(inFolder('shell'), startUp))
	const { findUserProgram, resolveUserPath, userEnv } = await readAfresh()
	expect(await resolveUserPath()).toBe(`${inFolder("mei's tools")}:/bin:/usr/bin`)
	expect(await findUserProgram('ffmpeg-of-mei')).toBe(tool)
	const PATH = await resolveUserPath()
	expect(await userEnv()).toMatchObject({ PATH, SHELL: inFolder('shell'), GEMINI_API_KEY: 'key-1', VENDOR: 'ours' })
})

test.each([
	['none', undefined],
	['one that prints no PATH', 'echo Welcome'],
	['one that waits for ever', 'sleep 60'],
	['one that is not there', null],
])('without a login shell that answers (%s) the own PATH holds', async (_name, script) => {
	// Saved before the spy replaces it, or the mock would call itself. With 300 ms instead of 5
	// seconds, the shell that waits for ever is given up soon.
	const timeout = AbortSignal.timeout
	vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => timeout(300))
	// `undefined` leaves `SHELL` unset, while `null` stands for a path where no shell exists.
	vi.stubEnv('SHELL', script === null ? '/no/shell' : script && writeProgram(inFolder('shell'), script))
	expect(await (await readAfresh()).resolveUserPath()).toBe('/usr/bin:/bin')
})

test('a program is a file that may be run', async () => {
	const { findExecutable } = await readAfresh()
	mkdirSync(inFolder('a/tool'), { recursive: true })
	writeProgram(inFolder('b/tool'), '', 0o644)
	const tool = writeProgram(inFolder('c/tool'), '')
	// Each entry before `c` fails in its own way: an empty name, a missing folder, a folder called
	// `tool`, and a file without permission to run.
	const path = ['', inFolder('gone'), inFolder('a'), inFolder('b'), inFolder('c')].join(':')
	expect(findExecutable('tool', path)).toBe(tool)
	expect(findExecutable(tool, '')).toBe(tool)
	expect(findExecutable(inFolder('b/tool'), path)).toBeUndefined()
	expect(findExecutable('toolbox', path)).toBeUndefined()
})

test('Windows calls the variable Path, which the copy of the environment has to know as PATH', async () => {
	// Finds a variable in any case, as `process.env` does on Windows. A copy made by spreading
	// loses this and holds only `Path`, so the test fails unless `PATH` is added by name.
	const inAnyCase = {
		get: (env: NodeJS.ProcessEnv, name: string) =>
			env[Object.keys(env).find((key) => key.toLowerCase() === name.toLowerCase()) ?? name],
	}
	vi.spyOn(process, 'platform', 'get').mockReturnValue('win32')
	vi.spyOn(process, 'env', 'get').mockReturnValue(new Proxy({ Path: 'C:\\ffmpeg' }, inAnyCase))
	expect(await (await readAfresh()).resolveUserPath()).toBe('C:\\ffmpeg')
})
