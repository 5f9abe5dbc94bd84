/*
 * Tests installing plugins from a link against real folders and a real local HTTP server; only the
 * desktop dialogs and the messages to windows are mocked. A test packs an archive with
 * `pluginZip`, `zipOf` or `tarOf`, puts it behind a URL with `serve`, and installs from there. It
 * then looks at the plugins folder, the list of enabled plugins and the events in `sent`. These
 * are shared by the tests, so `beforeEach` empties them all.
 */
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { create } from 'tar'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { zipOf } from '../../../../tests/zipOf'
import { enabledPluginsFile, pluginsDir, userDataDir } from '../../../core/paths'
import { listEnabledPluginIds } from '../enabledPlugins'
import { readPluginData, writePluginData } from '../pluginData'
import { mendPluginFolders } from '../pluginFolders'
import { installPluginFromUrl, parseDownloadUrl } from './installFromUrl'

/**
 * `vi.mock` is lifted above the imports, so what its factories use must be hoisted too.
 */
const sent = vi.hoisted(() => [] as unknown[][])
/**
 * Answers with the index of a button: 1 agrees, 0 cancels. Tests that need a refusal queue a
 * single 0, after which 1 applies again.
 */
const question = vi.hoisted(() => vi.fn(async (_: { message: string }) => 1))
vi.mock('../../../core/desktop', () => ({ desktop: () => ({ windows: [] }), dialogs: () => ({ question }) }))
vi.mock('../../../ipc/push', () => ({ broadcast: (...event: unknown[]) => void sent.push(event) }))

const manifest = { id: 'painter', name: 'Painter', version: '1.0.0', main: 'main.js' }
/**
 * `changes` override fields of the manifest, and `files` are added beside it. Without arguments
 * this is a valid plugin, so a test that uses it bare fails only because of its options.
 */
const pluginZip = (changes: object = {}, files: Parameters<typeof zipOf>[0] = {}) =>
	zipOf({ 'manifest.json': JSON.stringify({ ...manifest, ...changes }), 'main.js': 'export {}', ...files })

async function serve(body: Uint8Array | string, headers = {}): Promise<string> {
	// Port 0 lets the system pick a free one, which is known only once the server listens. The
	// path of a request doesn't matter: the answer is the same.
	const server = createServer((_, response) => response.writeHead(200, headers).end(body)).listen(0, '127.0.0.1')
	await new Promise((resolve) => server.once('listening', resolve))
	onTestFinished(() => void server.close())
	return `http://127.0.0.1:${(server.address() as AddressInfo).port}/plugin`
}

/**
 * Also lists names that start with a dot, so a working folder like `.painter.new-1` that is left
 * behind makes a comparison fail.
 */
const installed = () => (existsSync(pluginsDir) ? readdirSync(pluginsDir).sort() : [])
const versionOf = (id: string) => JSON.parse(readFileSync(join(pluginsDir, id, 'manifest.json'), 'utf8')).version

/** Packs a folder with a manifest and the files that `fill` adds. */
async function tarOf(fill: (folder: string) => void): Promise<Buffer> {
	// A random name keeps several archives in one run apart.
	const source = join(userDataDir, `packed-${Math.random()}`)
	mkdirSync(source, { recursive: true })
	writeFileSync(join(source, 'manifest.json'), JSON.stringify(manifest))
	writeFileSync(join(source, 'main.js'), 'export {}')
	fill(source)
	const file = `${source}.tar.gz`
	// Packing `.` from inside the folder gives entries like `./secret`, which is how the expected
	// message below spells the path.
	await create({ file, cwd: source, gzip: true }, ['.'])
	return readFileSync(file)
}

beforeEach(async () => {
	// Moves the plugin folders out of the plugins folder, so each test starts with none installed.
	await Promise.all(
		installed().map(async (id) => renameSync(join(pluginsDir, id), join(userDataDir, `${Math.random()}`))),
	)
	// On the first run nothing may have created this folder yet, and the write below needs it.
	mkdirSync(userDataDir, { recursive: true })
	writeFileSync(enabledPluginsFile, '[]')
	// Emptied in place, because the mocked `broadcast` keeps pushing to this same array.
	sent.length = 0
})

test('a plugin from a link is enabled; its update replaces the files and keeps the data', async () => {
	// The link stays inside the plugin, so it is allowed: reading `same.js` gives the text of
	// `words.js`.
	const first = pluginZip({}, { 'lib/words.js': 'one', 'lib/same.js': { content: 'words.js', isLink: true } })
	const sha256 = createHash('sha256').update(first).digest('hex')
	await installPluginFromUrl(await serve(first), { verifySha256: sha256 })
	expect(readFileSync(join(pluginsDir, 'painter/lib/same.js'), 'utf8')).toBe('one')
	await writePluginData('painter', { strokes: 3 })

	// The update is a tar and the first version a zip, so this covers both formats. It has no
	// `lib` folder.
	const update = await serve(await tarOf((folder) => writeFileSync(join(folder, 'new.js'), 'two')))
	await expect(installPluginFromUrl(update)).rejects.toThrow('Uninstall first, or choose update')
	expect(installed()).toEqual(['painter'])
	expect(existsSync(join(pluginsDir, 'painter/new.js'))).toBe(false)
	// Drops the events of the first installation, so that the checks below see only what the
	// update sends.
	sent.length = 0
	question.mockResolvedValueOnce(0)
	await expect(installPluginFromUrl(update, { allowUpgrade: true })).rejects.toThrow('User cancelled')
	expect(question.mock.lastCall?.[0].message).toContain('替换已安装的「Painter」')
	expect([sent, existsSync(join(pluginsDir, 'painter/new.js'))]).toEqual([[], false])
	await installPluginFromUrl(update, { allowUpgrade: true })
	// `lib` is gone: an update replaces the folder as a whole instead of merging into it.
	expect(readdirSync(join(pluginsDir, 'painter')).sort()).toEqual(['main.js', 'manifest.json', 'new.js'])
	// The order matters here: the old version is disabled before the new one is enabled.
	expect(sent).toEqual([
		['vellora:plugin:disable', 'painter'],
		['vellora:plugin:enable', manifest],
	])
	expect(await readPluginData('painter')).toEqual({ strokes: 3 })
	expect(await listEnabledPluginIds()).toEqual(['painter'])
})

/**
 * A link in `a/b/c` that leads to the plugin's own root, which is allowed. As mere text,
 * `top/../..` beside it means `a/b`; followed through this link, it means two folders above the
 * root. So a check of the text alone would let it pass.
 */
const deep = { content: '../../..', isLink: true }

// Each row has a name, a part of the expected message, a function that makes the archive, and
// options for the installation. The archive is made only when its test runs. The limits are passed
// by 3 * 2 ** 30 bytes, which are 3072 MB against 1024, and by 20,001 entries against 20,000.
test.each<[what: string, reason: string, archive: () => Uint8Array | string | Promise<Uint8Array>, options?: object]>([
	['a web page', 'content-type=text/html', () => '<!doctype html>'],
	['half an archive', 'can not be unpacked', async () => (await pluginZip()).subarray(0, 60)],
	['a folder in the archive', 'manifest.json not found', () => zipOf({ 'painter/manifest.json': '{}' })],
	['a comma too many', 'in JSON at position', () => zipOf({ 'manifest.json': '{ "id": "painter", }' })],
	[
		'a version that is a number',
		'version: Invalid input: expected string, received number',
		() => pluginZip({ version: 1 }),
	],
	['an id with a space', 'id: "my brush", use letters', () => pluginZip({ id: 'my brush' })],
	['the id "."', 'missing a valid manifest.json', () => pluginZip({ id: '.' })],
	['the id ".."', 'missing a valid manifest.json', () => pluginZip({ id: '..' })],
	['a file that leads out', 'invalid relative path', () => pluginZip({}, { '../evil.js': '' })],
	[
		'a link that leads out',
		'outside the plugin directory: "a" → "../b"',
		() => pluginZip({}, { a: { content: '../b', isLink: true } }),
	],
	[
		'a link that leads out by way of another',
		'outside the plugin directory',
		() => pluginZip({}, { 'a/b/c/top': deep, 'a/b/c/out': { content: 'top/../..', isLink: true } }),
	],
	[
		'a link that is made through others',
		'EEXIST',
		() =>
			pluginZip(
				{},
				{
					'a/b/c/top': deep,
					'a/b/c/top/s': { content: '../../../..', isLink: true },
					'a/b/c/top/s/made/x': { content: 'y', isLink: true },
				},
			),
	],
	[
		'a link that leads out of a tar',
		'outside the plugin directory: "./secret" → "/etc/hostname"',
		() => tarOf((folder) => symlinkSync('/etc/hostname', join(folder, 'secret'))),
	],
	['3 GB', 'more than 1024 MB', () => pluginZip({}, { large: { content: '0', size: 3 * 2 ** 30 } })],
	[
		'too many files',
		'20000 files',
		() => zipOf(Object.fromEntries(Array.from({ length: 20_001 }, (_, at) => [`${at}`, '']))),
	],
	['another archive than the reviewed one', 'may have been replaced', pluginZip, { verifySha256: 'a'.repeat(64) }],
	['another plugin than the one shown', 'not "brush"', pluginZip, { shown: { id: 'brush' } }],
	['full trust after "safe"', 'asks for full trust', pluginZip, { shown: { id: 'painter', trust: 'safe' } }],
	['code after colours alone', 'runs code', pluginZip, { shown: { id: 'painter', runsCode: false } }],
	[
		'a permission that was not shown',
		'asks for more than its author says: camera',
		() => pluginZip({ permissions: ['network', 'camera'] }),
		{ shown: { id: 'painter', permissions: ['network'] } },
	],
	[
		'a broken theme',
		'theme validation failed: theme file "a.json" missing',
		() => pluginZip({ theme: { files: ['a.json'] } }),
	],
	['files that were changed', 'integrity check failed', () => pluginZip({ integrity: 'a'.repeat(64) })],
	['a plugin for a later app', 'requires Vellora ≥ 99', () => pluginZip({ minAppVersion: '99' })],
	['a plugin without the one it needs', '"brush" not detected', () => pluginZip({ dependencies: { brush: '1.0' } })],
	['a person who declines', 'User cancelled installation', pluginZip, { confirm: async () => false }],
])('%s is no plugin, and leaves nothing', async (_, reason, archive, options) => {
	// Each archive is sent as `text/html`, yet the rows expect their own reasons, so this header
	// alone must not decide.
	const url = await serve(await archive(), { 'content-type': 'text/html' })
	await expect(installPluginFromUrl(url, options)).rejects.toThrow(reason)
	// A refusal at any stage must leave no folder, no enabled id and no event.
	expect(installed()).toEqual([])
	expect(await listEnabledPluginIds()).toEqual([])
	expect(sent).toEqual([])
})

test('where nobody could tell before what a plugin asks for, people are asked in its own words', async () => {
	// `shown` names no permissions here, so `camera` leads to a question. In the table above,
	// `shown` has a list without `camera`, and the installation fails at once.
	const url = await serve(pluginZip({ permissions: ['camera'] }))
	question.mockResolvedValueOnce(0)
	await expect(installPluginFromUrl(url, { shown: { id: 'painter' } })).rejects.toThrow('User cancelled')
	expect([installed(), question.mock.lastCall?.[0].message]).toEqual([[], expect.stringContaining('\n  • camera\n')])
	await installPluginFromUrl(url, { shown: { id: 'painter' } })
	expect(installed()).toEqual(['painter'])
})

test('an update that was killed leaves the old version or the new one', async () => {
	// Makes a folder with only a manifest, whose version tells later which copy has survived.
	const put = (folder: string, version: string) => {
		mkdirSync(join(pluginsDir, folder), { recursive: true })
		writeFileSync(join(pluginsDir, folder, 'manifest.json'), JSON.stringify({ ...manifest, version }))
	}
	// `painter` was stopped between the two moves: its own folder is missing, so the old copy
	// comes back as version 1. `brush` already has its new folder, so version 2 stays and the old
	// copy goes.
	put('.painter.old-1', '1')
	put('.painter.new-1', '2')
	put('brush', '2')
	put('.brush.old-1', '1')
	await mendPluginFolders()
	// Polls, because leftover folders may still be disappearing after the call has returned.
	await vi.waitFor(() => expect(installed()).toEqual(['brush', 'painter']))
	expect([versionOf('painter'), versionOf('brush')]).toEqual(['1', '2'])
})

test('only links of the web are followed', () => {
	// Spaces around a pasted link are dropped. `ftp:` can be parsed but has the wrong scheme,
	// while `a.zip` alone is no complete URL, so the two fail with different messages.
	expect(parseDownloadUrl(' https://example.com/a.zip ')).toBe('https://example.com/a.zip')
	expect(() => parseDownloadUrl('ftp://example.com/a.zip')).toThrow('scheme=ftp:')
	expect(() => parseDownloadUrl('a.zip')).toThrow('Must be a parseable http(s) download link')
})
