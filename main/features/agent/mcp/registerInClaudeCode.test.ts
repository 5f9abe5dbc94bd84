/*
 * Runs the registration on real files in a new temporary folder for each test, and compares both
 * the reported outcome and what is then on disk. `beforeEach` sets the shared paths, which the
 * helpers read only when they are called. The cases go from content that must stay as it is,
 * through a merge behind a symbolic link, to a race with another writer.
 */
import {
	existsSync,
	lstatSync,
	mkdtempSync,
	readdirSync,
	readFileSync,
	statSync,
	symlinkSync,
	writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { registerInClaudeCode } from './registerInClaudeCode'

const entry = { command: '/bin/vellora', args: ['main.js', '--group', 'canvas'], env: { TOKEN: 'new' } }

let folder: string
let configPath: string
beforeEach(() => {
	folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'home-'))
	configPath = join(folder, '.claude.json')
})
const register = () => registerInClaudeCode({ configPath, entry })
const written = () => JSON.parse(readFileSync(configPath, 'utf8'))

test.each([
	['broken', '{', 'skipped-corrupt'],
	['a list', '[]', 'skipped'],
	['null', 'null', 'skipped'],
	['with strange servers', '{"mcpServers":["a"]}', 'skipped'],
	['with servers that are null', '{"mcpServers":null}', 'skipped'],
	[
		'up to date, with additions',
		JSON.stringify({
			mcpServers: { 'vellora-canvas': { ...entry, timeout: 9, env: { TOKEN: 'new', LANG: 'zh' } } },
		}),
		'unchanged',
	],
])('a file that is %s stays as it is', async (_what, text, outcome) => {
	// Broken JSON is tried five times with pauses of 100 ms, so that case takes about 400 ms and
	// then logs an error, which is muted here.
	vi.spyOn(console, 'error').mockImplementation(() => {})
	writeFileSync(configPath, text)
	expect(await register()).toBe(outcome)
	expect(readFileSync(configPath, 'utf8')).toBe(text)
})

test('who has no Claude Code gets no file', async () => {
	expect(await register()).toBe('skipped')
	expect(existsSync(configPath)).toBe(false)
})

test('only what is ours changes: neither the rest of the settings, nor who may read them, nor where they lie', async () => {
	const target = join(folder, 'settings.json')
	const added = { timeout: 9, env: { LANG: 'zh', TOKEN: 'old' }, args: ['other'] }
	const others = { theme: 'dark', mcpServers: { other: { command: 'x' } } }
	writeFileSync(target, JSON.stringify(others), { mode: 0o600 })
	symlinkSync(target, configPath)
	expect(await register()).toBe('registered')
	expect(written()).toEqual({ ...others, mcpServers: { ...others.mcpServers, 'vellora-canvas': entry } })

	writeFileSync(target, JSON.stringify({ mcpServers: { 'vellora-canvas': added } }))
	expect(await register()).toBe('refreshed')
	// `args` is replaced as a whole, but `env` is merged by key: `LANG` stays and `TOKEN` goes
	// from `old` to `new`.
	expect(written().mcpServers['vellora-canvas']).toEqual({ ...entry, timeout: 9, env: { LANG: 'zh', TOKEN: 'new' } })
	expect(lstatSync(configPath).isSymbolicLink()).toBe(true)
	expect(statSync(target).mode & 0o777).toBe(0o600)
	// A third name here would be a temporary file left behind.
	expect(readdirSync(folder).sort()).toEqual(['.claude.json', 'settings.json'])
})

test('nothing is lost that Claude Code writes at the same time', async () => {
	writeFileSync(configPath, '{}')
	const registering = register()
	// Reading and writing happen without a pause between them, so the registration can replace the
	// file only during `nextTurn`. Later rounds then carry its entry along.
	for (let key = 0; key < 50; key++) {
		writeFileSync(configPath, JSON.stringify({ ...written(), [`key ${key}`]: key }))
		await nextTurn()
	}
	expect(await registering).toBe('registered')
	// The 50 keys of the loop and `mcpServers`.
	expect(Object.keys(written())).toHaveLength(51)
})
