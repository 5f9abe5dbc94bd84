/*
 * Tests the plugin procedures by calling them through `ask`, much as a page would, against real
 * files in the app's data folders. `put` writes a plugin's folder, and the events that the app
 * would push to its windows collect in `sent`. Before each test the plugins, their data, the list
 * of enabled plugins and `sent` are emptied. State that modules hold in memory isn't reset there,
 * so a test that registers a vendor also has its plugin disabled before it ends.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { imageAdapterFor, textAdapterFor, tryKey } from '#ai'
import type { Board, PluginManifest } from '#shared'
import {
	assetsDir,
	enabledPluginsFile,
	pluginDataDir,
	pluginsDir,
	runningPluginFile,
	userDataDir,
} from '../../core/paths'
import { setKeychain } from '../../core/secrets'
import type { InvokeProcedure } from '../../ipc/procedures'
import { getActiveCanvasRef } from '../canvas/projects'
import { readBoardFile, writeBoardFile } from '../canvas/store'
import { JOB_PROCESSORS } from '../jobs/processors/jobProcessors'
import { resolveProviderContext } from '../providers/providerContext'
import { rememberPickedRoots } from '../storage/pickedRoots'
import { disableAppBlocker } from './appBlocker'
import { listEnabledPluginIds } from './enabledPlugins'
import { pluginIntegrityHash } from './integrity'
import { getPluginManifest } from './manifest'
import { resolvePluginUrl } from './pluginScheme'
import { getPluginSecret, reprotectPluginSecrets } from './pluginSecrets'
import { pluginsRouter } from './pluginsRouter'

/**
 * Vitest moves `vi.mock` above the imports, so the array that its factory uses has to be hoisted
 * as well.
 */
const sent = vi.hoisted(() => [] as unknown[][])
vi.mock('../../ipc/push', () => ({
	broadcast: (...event: unknown[]) => void sent.push(event),
	notifyProvidersChanged: async () => void sent.push(['providers:changed']),
}))
vi.mock('../../core/desktop', () => ({ desktop: () => ({ windows: [], windowOf: () => undefined }) }))

type Router = typeof pluginsRouter
/** Runs the generated module and returns its notifications. */
async function runSaved(id: string): Promise<unknown[][]> {
	const said: unknown[][] = []
	const notify = (...words: unknown[]) => void said.push(words)
	// Node has no `window`, so the first mention of `window.Vellora` is pointed at a global that
	// the next lines set. It must be there before the import, because the module may read it while
	// it loads.
	const source = readFileSync(join(pluginsDir, id, 'main.js'), 'utf8').replace('window.Vellora', 'globalThis.offered')
	class VelloraPlugin {}
	Object.assign(globalThis, { offered: { VelloraPlugin, createPlaygroundApi: async () => ({ notify }) } })
	// A data URL contains the source itself, so a changed source has another URL, and Node loads
	// it anew instead of answering from its module cache.
	const { default: Plugin } = await import(/* @vite-ignore */ `data:text/javascript,${encodeURIComponent(source)}`)
	await new Plugin().onload()
	return said
}

/**
 * `senderId` stands for the window that calls. The result is typed `never` so that a test can
 * assign it to whatever type it expects.
 */
const ask = <Name extends keyof Router>(name: Name, input?: unknown, senderId = 1) =>
	(pluginsRouter[name] as InvokeProcedure<unknown[], unknown>).handle([input], { senderId }) as Promise<never>

/**
 * Writes over what is there but deletes nothing. Each call resets `main.js` to `1` and the version
 * to `1.0.0` unless it is given others, so a second `put` for the same id acts as an update.
 */
function put(id: string, manifest: object = {}, files: Record<string, string> = {}): void {
	const folder = join(pluginsDir, id)
	mkdirSync(folder, { recursive: true })
	const whole = { id, name: id, version: '1.0.0', main: 'main.js', ...manifest }
	for (const [name, content] of Object.entries({ 'main.js': '1', 'manifest.json': JSON.stringify(whole), ...files }))
		writeFileSync(join(folder, name), content)
}

beforeEach(() => {
	rmSync(pluginsDir, { recursive: true, force: true })
	rmSync(pluginDataDir, { recursive: true, force: true })
	writeFileSync(enabledPluginsFile, '[]')
	// Emptied in place, because the mock above keeps pushing to this same array.
	sent.length = 0
})

// Each row has a title, the fields written over the usual manifest, and the fields expected back
// over the usual ones. `null` means that the manifest isn't accepted.
test.each<[what: string, written: object, read: object | null]>([
	[
		'members of the wrong type are left out',
		{ author: { name: 'Mei' }, permissions: ['a', 1] },
		{ permissions: ['a'] },
	],
	[
		'a theme alone will do',
		{ main: '', theme: { files: ['', 'a.json'], more: 1 } },
		{ main: undefined, theme: { files: ['a.json'] } },
	],
	['nothing to load is no plugin', { main: '', theme: { files: [''] } }, null],
	['a name is needed', { name: '' }, null],
])('%s', async (_, written, read) => {
	put('painter', written)
	const usual = { id: 'painter', name: 'painter', version: '1.0.0', main: 'main.js' }
	// `read &&` leaves a `null` as it is. `toEqual` treats a key that is `undefined` like a
	// missing one, so `main: undefined` also matches a manifest without `main`.
	expect(await getPluginManifest('painter')).toEqual(read && { ...usual, ...read })
	expect(await ask('discoverExternal')).toHaveLength(written && 'name' in written ? 0 : 1)
})

test('a plugin is enabled only with what it needs, and unchanged', async () => {
	// `painter` needs `brush` 2.0. It is refused while `brush` isn't enabled, refused again at
	// 1.9, and accepted at 2.0.1, although `brush` isn't enabled a second time after that update.
	put('painter', { dependencies: { brush: '2.0' }, minAppVersion: '0.0.1' })
	put('brush', { version: '1.9' })
	await expect(ask('enable', 'painter')).rejects.toMatchObject({ code: 'PLUGIN_DEPENDENCY_MISSING' })
	await ask('enable', 'brush')
	await expect(ask('enable', 'painter')).rejects.toThrow('enabled version 1.9 is lower than required 2.0')
	put('brush', { version: '2.0.1' })
	await ask('enable', 'painter')
	// The hash is taken while `main.js` contains `1`. The next `put` writes the same content, so
	// the hash still fits, and it shows that spaces around it and a `sha256:` prefix are accepted.
	const hash = await pluginIntegrityHash(join(pluginsDir, 'brush'), { main: 'main.js' } as PluginManifest)
	put('brush', { integrity: ` sha256:${hash} ` })
	await ask('enable', 'brush')
	// The same hash with another `main.js` no longer fits. The refusal doesn't disable the plugin:
	// `brush` is still in the list at the end.
	put('brush', { integrity: hash }, { 'main.js': '2' })
	await expect(ask('enable', 'brush')).rejects.toMatchObject({ code: 'PLUGIN_INTEGRITY_MISMATCH' })
	await expect(ask('enable', 'nobody')).rejects.toThrow('plugin not found: nobody')
	expect(((await ask('listEnabled')) as { id: string }[]).map(({ id }) => id)).toEqual(['brush', 'painter'])
})

test('what a plugin keeps is its own, outlives a disable, and goes when it is uninstalled', async () => {
	put('painter')
	await ask('enable', 'painter')
	await ask('dataSet', { pluginId: 'painter', data: { a: 1 } })
	await ask('storeSet', { pluginId: 'painter', storeId: 'b', data: [2] })
	await ask('migrationVersionSet', { pluginId: 'painter', version: '1.0.0' })
	// Both secrets go to the same file at once. If the two changes didn't wait for each other, `x`
	// could get lost, which the check of `kept` would show.
	await Promise.all(['x', 'y'].map((key) => ask('secretSet', { pluginId: 'painter', key, value: `secret ${key}` })))
	await ask('secretSet', { pluginId: 'painter', key: 'y', value: '' })
	// The key is checked before the value is looked at, so even a deletion with a malformed key is
	// refused.
	await expect(ask('secretSet', { pluginId: 'painter', key: '../x', value: '' })).rejects.toThrow('unsafe secret key')
	await ask('disable', 'painter')
	await expect(ask('dataGet', 'painter')).rejects.toMatchObject({ code: 'PLUGIN_NOT_ENABLED' })
	await ask('enable', 'painter')
	const isAvailable = () => true
	// `encrypt` makes a buffer of the text and `decrypt` makes text of the buffer, so a secret
	// survives the round trip without a real keychain.
	const keychain = { unlock() {}, isAvailable, backend: () => 'x', encrypt: Buffer.from, decrypt: String }
	setKeychain(keychain as never)
	// `x` was stored before this keychain was set, so the first run encrypts that one entry and
	// the second finds nothing left to do. `y` doesn't count, as it was deleted above.
	expect([await reprotectPluginSecrets(), await reprotectPluginSecrets()]).toEqual([1, 0])
	const kept = async () => [
		await ask('dataGet', 'painter'),
		await ask('storeGet', { pluginId: 'painter', storeId: 'b' }),
		await ask('migrationVersionGet', 'painter'),
		await getPluginSecret('painter', 'x'),
		await ask('secretHas', { pluginId: 'painter', key: 'y' }),
	]
	expect(await kept()).toEqual([{ a: 1 }, [2], '1.0.0', 'secret x', false])
	await ask('uninstall', 'painter')
	// A new plugin with the same id must not find what the uninstalled one had kept. Data and
	// stores then read as `null`, the migration version and the secret as `undefined`.
	put('painter')
	await ask('enable', 'painter')
	expect(await kept()).toEqual([null, null, undefined, undefined, false])
})

test('an id that is no folder of its own reaches nothing', async () => {
	put('painter')
	writeFileSync(join(userDataDir, 'providers.json'), '[]')
	// `.` would name the plugins folder itself. That `painter` is still discovered shows that
	// nothing was deleted.
	await expect(ask('uninstall', '.')).rejects.toMatchObject({ code: 'PATH_NOT_ALLOWED' })
	expect(await ask('discoverExternal')).toHaveLength(1)
	// The escape `%20` becomes a space in the file name, and the query is dropped.
	expect(resolvePluginUrl('vellora-plugin://painter/lib/a%20b.js?v=2')).toBe(join(pluginsDir, 'painter/lib/a b.js'))
	// The first two have the ids `../` and `.`, which name no folder of their own. The next two
	// contain `..` once they are decoded, and the last two lack a file name and an id.
	for (const url of [
		'..%2f/providers.json',
		'./painter/main.js',
		'painter/%2e%2e/x',
		'painter/..%5cx',
		'painter/',
		'/x',
	])
		expect(() => resolvePluginUrl(`vellora-plugin://${url}`)).toThrow()
})

test('only trusted plugins reach files, and only where their user has picked some', async () => {
	put('painter')
	put('scribe', { trust: 'trusted' })
	await ask('enable', 'painter')
	await ask('enable', 'scribe')
	const picked = join(userDataDir, 'picked')
	mkdirSync(picked, { recursive: true })
	writeFileSync(join(picked, 'a.txt'), 'words')
	// The window is passed as the sender, because picked folders are remembered for each window
	// separately.
	const read = (pluginId: string, path: string, window = 1) => ask('fsRead', { pluginId, path }, window)
	await expect(read('painter', join(assetsDir, 'a'))).rejects.toMatchObject({ code: 'PLUGIN_NOT_TRUSTED' })
	await expect(read('scribe', join(picked, 'a.txt'))).rejects.toMatchObject({ code: 'PATH_NOT_ALLOWED' })
	// The picked file is `b.png`, yet `a.txt` beside it becomes readable, since picking a file
	// opens its whole folder. Window 2 has picked nothing and is still refused.
	rememberPickedRoots(1, [join(picked, 'b.png')])
	expect(await read('scribe', join(picked, 'a.txt'))).toBe('words')
	await expect(read('scribe', join(picked, 'a.txt'), 2)).rejects.toMatchObject({ code: 'PATH_NOT_ALLOWED' })
	// This path begins with the same characters as the plugins folder but lies beside it, so
	// comparing without a separator at the end would let it through.
	await expect(read('scribe', `${pluginsDir}-other/a`)).rejects.toMatchObject({ code: 'PATH_NOT_ALLOWED' })
	expect(await ask('fsList', { pluginId: 'scribe', dir: join(assetsDir, 'none') })).toEqual([])
})

test('the vendor of a plugin reads its settings; an update runs with its new files, a disable takes all back', async () => {
	// The vendor takes its name from a second module, so an update has to load the required files
	// anew too, not just the entry. It also offers a job type, `music_gen`, that the test compares
	// before and after.
	const vendor = `const name = require('./name.js')
		exports.providers = { filmhouse: { video: () => ({ name }) }, openai: { text: () => ({ name }) } }
		exports.jobs = [{ type: 'film', modality: 'video', task: 'text-to-video' }, { type: 'music_gen', modality: 'music', task: 'text-to-music' }]`
	const place = (name: string) =>
		put(
			'house',
			{ trust: 'trusted', nodeEntry: 'vendor.js' },
			{
				'vendor.js': vendor,
				'name.js': `module.exports = '${name}'`,
				'say.js': `exports.default = async function (...words) {
					const said = [await this.settings.getSecret('key'), ...words].join()
					if (words.length === 0) throw new Error('No words', { cause: new Error(said) })
					return said
				}`,
			},
		)
	// Looked up before the plugin registers its own `music_gen`, so that the end of the test can
	// tell whether the same processor is back after the disable.
	const music = JOB_PROCESSORS.get('music_gen')
	place('old')
	await ask('enable', 'house')
	await ask('registerProvider', 'house')
	await ask('dataSet', { pluginId: 'house', data: { address: 'here' } })
	await ask('secretSet', { pluginId: 'house', key: 'key', value: 'deep secret' })
	const { settings } = await resolveProviderContext('filmhouse')
	expect([await settings!.get('address'), await settings!.getSecret('key')]).toEqual(['here', 'deep secret'])
	// Resolves the backend anew on each call, so the answer shows which version of the vendor is
	// registered at that moment.
	const film = async () =>
		(await JOB_PROCESSORS.get('film')!.resolve({ providerId: 'filmhouse', model: 'm' })).backend as unknown
	expect(await film()).toMatchObject({ name: 'old' })
	place('newer')
	await ask('registerProvider', 'house')
	expect(await film()).toMatchObject({ name: 'newer' })
	// `say.js` exports a plain `function` and no arrow function, because it gets its settings
	// through `this`.
	const say = (...args: unknown[]) => ask('exec', { pluginId: 'house', nodeModulePath: 'say.js', args })
	expect(await say('a', 2)).toBe('deep secret,a,2')
	// The cause of the error is the secret's own text. The message has to show `…` in its place,
	// so `deep secret` doesn't reach the page.
	await expect(say()).rejects.toThrow(/^No words: …$/)
	await expect(ask('exec', { pluginId: 'house', nodeModulePath: 'name.js', args: [] })).rejects.toThrow('callable')
	// The empty object matches whatever the second contribution is, so only the number of
	// contributions is checked for it.
	expect(await ask('listProviderContributions')).toMatchObject([
		{ type: 'filmhouse', modalities: ['video'], hasKey: false },
		{},
	])
	await ask('disable', 'house')
	expect(JOB_PROCESSORS.has('film')).toBe(false)
	expect(JOB_PROCESSORS.get('music_gen')).toBe(music)
	await expect(resolveProviderContext('filmhouse')).rejects.toThrow('Provider "filmhouse" not found')
})

test('the author of a vendor that answers wrongly is told what is expected, and a type as servers write it will do', async () => {
	// `plain` answers a bare string, `buffer` an `ArrayBuffer` where a `Uint8Array` is due, and
	// `empty` gives no adapter at all. The adapters are frozen, so the app can't add its checks by
	// changing the vendor's own objects.
	const vendors = `
		const bytes = new Uint8Array(1)
		const picture = (answer) => ({ image: () => Object.freeze({ generate: async () => answer }) })
		exports.providers = {
			plain: { text: () => ({ generate: async () => 'words' }) },
			buffer: picture({ bytes: bytes.buffer, mimeType: 'image/png' }),
			empty: { image: () => {} },
			right: {
				...picture({ bytes, mimeType: 'image/PNG; charset=UTF-8' }),
				askWithKey: async ({ apiKey }) => ({ ok: apiKey === 'good', status: 401 }),
			},
		}`
	put('guess', { trust: 'trusted', nodeEntry: 'vendors.js' }, { 'vendors.js': vendors })
	await ask('enable', 'guess')
	await ask('registerProvider', 'guess')
	const context = (type: string) => ({ providerId: type, type, apiKey: '' })
	const draw = (type: string) => imageAdapterFor(context(type), 'm').generate({ prompt: 'a', mode: 't2i' })
	const written = textAdapterFor(context('plain'), 'm').generate({ prompt: 'a' })
	await expect(written).rejects.toThrow('"plain" has a fault: text.generate() has to answer { text: string }')
	for (const type of ['buffer', 'empty'])
		await expect(draw(type)).rejects.toThrow('image.generate() has to answer { bytes: Uint8Array, mimeType: string }')
	// `image/PNG; charset=UTF-8` is accepted and comes back in lower case without its parameter.
	expect(await draw('right')).toMatchObject({ mimeType: 'image/png' })
	const isGood = (apiKey: string) => tryKey({ ...context('right'), apiKey })
	expect([await isGood('good'), await isGood('wrong')]).toEqual([true, false])
	await ask('disable', 'guess')
})

test('a file names the plugin whose code runs; if it is left over, the next start disables that plugin', async () => {
	// Looks for the file at load, at the start of the call and after an `await`. `await null`
	// gives `null`, so the last `isNamed()` runs only once the function has been resumed. The
	// expected `true, true, false` means that the file is there just while the plugin's code runs
	// synchronously.
	const service = `
		const isNamed = () => require('node:fs').existsSync(${JSON.stringify(runningPluginFile)})
		const atLoad = isNamed()
		exports.default = async () => [atLoad, isNamed(), await null ?? isNamed()]
		exports.providers = { count: { text: () => ({ generate: async () => ({ text: String(isNamed()) }) }) } }`
	put('counter', { name: 'Counter', trust: 'trusted', nodeEntry: 'service.js' }, { 'service.js': service })
	await ask('enable', 'counter')
	await ask('registerProvider', 'counter')
	expect(await ask('exec', { pluginId: 'counter', nodeModulePath: 'service.js', args: [] })).toEqual([
		true,
		true,
		false,
	])
	const adapter = textAdapterFor({ providerId: 'count', type: 'count', apiKey: '' }, 'm')
	expect(await adapter.generate({ prompt: 'a' })).toEqual({ text: 'true' })

	// Without a file left over, a start disables nothing.
	await disableAppBlocker()
	expect(await listEnabledPluginIds()).toEqual(['counter'])
	// Stands for an app that ended while the plugin's code was running. The file holds the id,
	// whereas `appBlocker` answers with the plugin's name. The file is gone afterwards, so a
	// further start wouldn't blame the plugin again.
	writeFileSync(runningPluginFile, 'counter')
	await disableAppBlocker()
	expect([await listEnabledPluginIds(), await ask('appBlocker')]).toEqual([[], 'Counter'])
	expect(existsSync(runningPluginFile)).toBe(false)
})

test('what is typed in the playground runs as a plugin, each time as a new version', async () => {
	const save = (code: string) => ask('saveDevPlugin', { id: 'try', name: 'Try', code })
	// Typed code may use `await` and `return` and may end in a line comment. It therefore has to
	// run inside an async function whose closing brace stands on a new line.
	await save("api.notify(await 'hi'); return // early")
	expect(await runSaved('try')).toEqual([['hi']])
	await save("throw new TypeError('no')")
	// What the typed code throws becomes a notification, so `onload` itself doesn't reject.
	expect(await runSaved('try')).toEqual([['playground error: TypeError: no', 'error']])
	expect(sent.map(([event, manifest]) => [event, (manifest as PluginManifest).version])).toEqual([
		['vellora:plugin:enable', '0.0.1'],
		['vellora:plugin:enable', '0.0.2'],
	])
	// Code that has its own default export is a whole plugin already and is saved as it is,
	// without the wrapper.
	const whole = 'export default class extends window.Vellora.VelloraPlugin {}'
	await save(whole)
	expect(readFileSync(join(pluginsDir, 'try/main.js'), 'utf8')).toBe(whole)
	await expect(ask('saveDevPlugin', { id: '.', name: 'Try', code: '' })).rejects.toThrow('Invalid plugin id: "."')
})

test('what is still being typed runs until the app ends; at the next start only what was kept', async () => {
	const save = () => ask('saveDevPlugin', { id: 'try', name: 'Try', code: 'while (true) {}' })
	// Reads the file that the next start will go by, whereas `listEnabledPluginIds` also counts
	// what is enabled only until the app ends.
	const kept = () => JSON.parse(readFileSync(enabledPluginsFile, 'utf8'))
	await save()
	expect([await listEnabledPluginIds(), kept()]).toEqual([['try'], []])
	await ask('enable', 'try')
	expect(kept()).toEqual(['try'])
	// Saving again takes the plugin back out of the file, even though it had been enabled for
	// good.
	await save()
	expect([await listEnabledPluginIds(), kept()]).toEqual([['try'], []])
	await ask('disable', 'try')
	expect(await listEnabledPluginIds()).toEqual([])
})

test('a canvas goes back to what it was; of its snapshots the newest 30 stay', async () => {
	const board = (id: string) => ({ nodes: [{ id }], edges: [], layers: [] }) as unknown as Board
	await getActiveCanvasRef()
	await expect(ask('snapshotCreate', '')).rejects.toThrow('no active canvas board to snapshot')
	await writeBoardFile(board('first'))
	// Only the next call of `Date.now` answers 1, which makes the first snapshot by far the
	// oldest, however fast the others follow.
	vi.spyOn(Date, 'now').mockReturnValueOnce(1)
	const first: { id: string } = await ask('snapshotCreate', '')
	expect(first).toMatchObject({ label: 'Untitled snapshot', nodeCount: 1 })
	await writeBoardFile(board('second'))
	await ask('snapshotRestore', first.id)
	expect(await readBoardFile()).toMatchObject(board('first'))
	expect(sent).toEqual([['canvas:changed', await getActiveCanvasRef().then(({ canvasId }) => ({ canvasId }))]])
	// With the first one these are more than 30 snapshots, so the oldest has to go.
	for (let count = 0; count < 30; count++) await ask('snapshotCreate', `${count}`)
	const kept: { id: string }[] = await ask('snapshotList')
	expect([kept.length, kept.some(({ id }) => id === first.id)]).toEqual([30, false])
	await expect(ask('snapshotRestore', '../canvas')).rejects.toThrow('invalid snapshot id')
})
