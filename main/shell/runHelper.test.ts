/*
 * Runs real child processes to check that a helper ends with the app and which arguments
 * PowerShell gets.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isatty } from 'node:tty'
import { expect, onTestFinished, test, vi } from 'vitest'
import { runHelper, runPowerShell } from './runHelper'

vi.mock('node:tty')

test('a dialog that is still open when the app ends goes with it', async () => {
	const others = process.listeners('exit')
	const dialog = runHelper('sleep', ['60'])
	// Calls just the listener that `runHelper` added, because emitting `exit` would also run those
	// registered before.
	for (const listener of process.listeners('exit')) if (!others.includes(listener)) listener(0)
	// The kill signal leaves `exitCode` null, which `run` turns into 1.
	expect(await dialog).toMatchObject({ code: 1 })
	expect(process.listeners('exit')).toEqual(others)
})

test.each([
	['hides its own window', false, '-NoProfile -WindowStyle Hidden -Command x'],
	["leaves the user's terminal open", true, '-NoProfile -Command x'],
])('PowerShell %s', async (_, isInTerminal, args) => {
	const folder = mkdtempSync(join(tmpdir(), 'powershell-'))
	onTestFinished(() => rmSync(folder, { recursive: true }))
	// Prints its arguments, so `output` shows the command line that `runPowerShell` built.
	writeFileSync(join(folder, 'powershell'), '#!/bin/sh\necho "$*"', { mode: 0o755 })
	vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)
	vi.mocked(isatty).mockReturnValue(isInTerminal)
	expect(await runPowerShell(['-Command', 'x'])).toMatchObject({ output: `${args}\n` })
})
