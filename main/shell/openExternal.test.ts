import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openExternal } from './openExternal'

/** Makes a folder with two browsers, the system's and the app's. They are scripts that write down what they open. */
function newBrowsers(system: string, own: string): string {
	const folder = mkdtempSync(join(tmpdir(), 'vellora-open-'))
	onTestFinished(() => rmSync(folder, { recursive: true }))
	const program = (name: string, file: string, script: string) => {
		writeFileSync(join(folder, name), `#!/bin/sh\ncd '${folder}'\n${script.replace('OPEN', `echo "$@" > ${file}`)}\n`)
		chmodSync(join(folder, name), 0o755)
	}
	program('xdg-open', 'system', system)
	program('browser', 'own', own)
	vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)
	vi.stubEnv('CHROMIUM_PATH', join(folder, 'browser'))
	onTestFinished(() => void vi.unstubAllEnvs())
	return folder
}

const onLinux = test.runIf(process.platform === 'linux')

onLinux.each([
	['the system has a browser', 'OPEN', 'OPEN', 'system'],
	["the system's browser does not start", 'exit 4', 'OPEN', 'own'],
	['nothing starts', 'exit 4', 'exit 1', undefined],
])('when %s', async (_name, system, own, opened) => {
	const folder = newBrowsers(system, own)
	const opening = openExternal('https://web.test/', folder)
	if (!opened) return await expect(opening).rejects.toThrow('No browser')
	await opening
	expect(readFileSync(join(folder, opened), 'utf8')).toContain('https://web.test/')
	expect(existsSync(join(folder, 'own'))).toBe(opened === 'own')
})

onLinux.each([
	['20 seconds', 20_000, true],
	['two minutes', 120_000, false],
])("the system's browser fails after %s: our own opens: %s", async (_name, afterMs, opensOwn) => {
	vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
	onTestFinished(() => void vi.useRealTimers())
	const folder = newBrowsers('until [ -e fail ]; do sleep 0.02; done; touch failed; exit 4', 'OPEN')
	const opening = openExternal('https://web.test/', folder)
	await vi.advanceTimersByTimeAsync(3000)
	await opening
	await vi.advanceTimersByTimeAsync(afterMs - 3000)
	vi.useRealTimers()
	writeFileSync(join(folder, 'fail'), '')
	await vi.waitFor(() => expect(existsSync(join(folder, opensOwn ? 'own' : 'failed'))).toBe(true), 5000)
	await pause(opensOwn ? 0 : 200)
	expect(existsSync(join(folder, 'own'))).toBe(opensOwn)
})
