// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import type { PluginManifest } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { pluginUiRegistry } from '../../contributions/registries/pluginUiRegistry'
import { offerGlobal } from '../sdk/offerGlobal'
import { PluginManager } from './PluginManager'

/**
 * The plugins' code reaches this array as a global, so it is emptied between tests and never
 * replaced.
 */
const log: string[] = []
/** The version and the data of the plugin in the main process. */
let kept: { version?: string; data?: unknown }

/** The code of each version by its address. */
const code: Record<string, string> = {}
const manifest = (version: string): PluginManifest => ({ id: 'demo', name: 'Demo', version, main: 'main.js' })

let lock = Promise.resolve()
/**
 * Runs the tasks one after another, whatever the name of the lock, so that several managers in one
 * page wait for each other as windows would.
 */
const request = (_name: string, task: () => Promise<void>) => {
	lock = lock.then(task)
	return lock
}

beforeEach(() => {
	log.length = 0
	kept = {}
	answerPages({
		plugins: {
			migrationVersionGet: () => kept.version,
			migrationVersionSet: ({ version }) => {
				kept.version = version
				return { success: true }
			},
			dataGet: () => kept.data ?? null,
			dataSet: ({ data }) => {
				kept.data = data
				return { success: true }
			},
		},
	})
	const { fileUtils } = globalThis.pageBridge!
	fileUtils.readableUrl = (url) => {
		const version = new URL(url).searchParams.get('v')!
		// The version in the address selects the source, which is loaded as a `data:` module.
		// Modules are cached by address, so the original URL is appended as a comment: the same
		// source under another URL then counts as a new module.
		return `data:text/javascript,${encodeURIComponent(`${code[version]}\n// ${url}`)}`
	}
	vi.stubGlobal('log', log)
	Object.defineProperty(navigator, 'locks', { value: { request }, configurable: true })
	offerGlobal()
})

test('an update waits for the end of the old version, whose buttons and data it takes over', async () => {
	// Both versions share this code and differ only in what they log and show. `onunload` takes 20
	// ms, so a new version that did not wait would log its start too early.
	const plugin = (version: string) => `
		export default class extends Vellora.VelloraPlugin {
			migrations = [{ from: '1.0.0', to: '2.0.0', migrate: async ({ storage }) => {
				log.push('migrate')
				await storage.set('count', (await storage.get('count')) + 1)
			} }]
			async onload() {
				log.push('load ${version}')
				this.addCommand({ id: 'run', title: '${version}', action() {} })
				if (!(await this.loadData())) await this.saveData({ count: 1 })
			}
			async onunload() {
				await new Promise((done) => setTimeout(done, 20))
				log.push('unload ${version}')
			}
		}`
	// The old version is a prerelease of 1.0.0, and the migration from 1.0.0 is expected to run
	// for it as well.
	Object.assign(code, { '1.0.0-beta.1': plugin('1.0.0-beta.1'), '2.0.0': plugin('2.0.0') })
	// Two managers play two windows that run the same plugin.
	const windows = [new PluginManager(), new PluginManager()]
	await Promise.all(windows.map((window) => window.enable(manifest('1.0.0-beta.1'))))
	log.length = 0
	// Not awaited, so that enabling the new version overlaps with the end of the old one.
	for (const window of windows) void window.disable('demo')
	const states = await Promise.all(windows.map((window) => window.enable(manifest('2.0.0'))))
	expect(states.map(({ loaded, lastError }) => [loaded, lastError])).toEqual([
		[true, undefined],
		[true, undefined],
	])
	// Sorted, because the order between the windows is not fixed. `migrate` appears once although
	// both windows load 2.0.0: the data is shared, and a second run would raise the count from 2
	// to 3.
	expect(log.toSorted()).toEqual(['load 2.0.0', 'load 2.0.0', 'migrate', 'unload 1.0.0-beta.1', 'unload 1.0.0-beta.1'])
	expect(log.indexOf('load 2.0.0')).toBeGreaterThan(log.indexOf('unload 1.0.0-beta.1'))
	expect(kept.data).toEqual({ count: 2 })
	// Both managers use the same registry here, so one command remains, with the new title.
	expect(pluginUiRegistry.listCommands()).toMatchObject([{ id: 'demo:run', title: '2.0.0' }])
})

test('a plugin that fails leaves nothing behind, says why, and can be tried again', async () => {
	code['1.0.0'] = `
		export default class extends Vellora.VelloraPlugin {
			onload() {
				this.addCommand({ id: 'run', title: 'Run', action() {} })
				throw new Error('no tools')
			}
		}`
	const manager = new PluginManager()
	expect(await manager.enable(manifest('1.0.0'))).toMatchObject({
		loaded: false,
		lastError: 'plugin "demo" onload() threw: no tools',
	})
	// The command was added before `onload` threw, so the empty list shows that it was taken back.
	expect(pluginUiRegistry.listCommands()).toEqual([])
	// The second try uses the same manager and version, so the failure must not stick. The class
	// has no methods, which shows that `onload` may be missing.
	code['1.0.0'] = 'export default class {}'
	expect(await manager.enable(manifest('1.0.0'))).toMatchObject({ loaded: true, lastError: undefined })
})

test('plugins that wait for their services do so together', async () => {
	// Only `setTimeout` is faked. Promises and imports go on as usual.
	vi.useFakeTimers({ toFake: ['setTimeout'] })
	code['1.0.0'] = 'export default class { onload() { return new Promise((done) => setTimeout(done, 1000)) } }'
	const manager = new PluginManager()
	const starts = Array.from({ length: 10 }, (_, index) => manager.enable({ ...manifest('1.0.0'), id: `slow${index}` }))
	// Each of the ten plugins accounts for two timers, one of them its own of 1000 ms. All 20
	// exist together only if no plugin waits for another to finish.
	await vi.waitFor(() => expect(vi.getTimerCount()).toBe(20))
	// One second is enough for all ten. One after another, they would need ten.
	await vi.advanceTimersByTimeAsync(1000)
	expect(await Promise.all(starts)).toMatchObject(starts.map(() => ({ loaded: true })))
	vi.useRealTimers()
})

test('a plugin that never starts holds up neither the others nor its own end', async () => {
	vi.useFakeTimers({ toFake: ['setTimeout'] })
	Object.assign(code, {
		'1.0.0': 'export default class { onload() { return new Promise(() => {}) } }',
		'2.0.0': 'export default class {}',
	})
	const manager = new PluginManager()
	const stuck = manager.enable(manifest('1.0.0'))
	const other = manager.enable({ ...manifest('2.0.0'), id: 'other' })
	// Moves the clock 500 ms per attempt until `other` has loaded, while the `onload` of `demo`
	// never finishes.
	await vi.waitFor(async () => {
		await vi.advanceTimersByTimeAsync(500)
		expect(manager.getState('other').loaded).toBe(true)
	})
	await other
	const gone = manager.disable('demo')
	await vi.advanceTimersByTimeAsync(2000)
	// Both promises have to settle within the time advanced above, although `onload` itself never
	// does.
	await Promise.all([stuck, gone])
	// After `disable`, `demo` is gone from the list altogether, not merely marked as stopped.
	expect(manager.listStates()).toMatchObject([{ id: 'other' }])
	vi.useRealTimers()
})
