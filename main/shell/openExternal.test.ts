import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openExternal } from './openExternal'

test.runIf(process.platform === 'linux').each([
	['the system has a browser', 0, 0, 'system'],
	["the system's browser does not start", 4, 0, 'own'],
	['nothing starts', 4, 1, undefined],
])('when %s', async (_name, systemExit, ownExit, opened) => {
	const folder = mkdtempSync(join(tmpdir(), 'vellora-open-'))
	onTestFinished(() => rmSync(folder, { recursive: true }))
	const program = (name: string, file: string, exit: number) => {
		const script = `#!/bin/sh\n[ ${exit} = 0 ] && echo "$@" > '${join(folder, file)}'\nexit ${exit}\n`
		writeFileSync(join(folder, name), script)
		chmodSync(join(folder, name), 0o755)
	}
	program('xdg-open', 'system', systemExit)
	program('browser', 'own', ownExit)
	vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)
	vi.stubEnv('CHROMIUM_PATH', join(folder, 'browser'))
	onTestFinished(() => void vi.unstubAllEnvs())

	const opening = openExternal('https://web.test/', folder)
	if (!opened) return await expect(opening).rejects.toThrow('No browser')
	await opening
	expect(readFileSync(join(folder, opened), 'utf8')).toContain('https://web.test/')
	expect(existsSync(join(folder, 'own'))).toBe(opened === 'own')
})
