// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { PUBLISH_PLUGIN_ID } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { hostPlugins } from './hostPlugins'
import { pluginManager } from './PluginManager'

const [own, mine, other] = [PUBLISH_PLUGIN_ID, 'mine', 'other']

// Rows turn on how many user plugins were starting, since the app's own one is never suspected.
// After 2 freezes, one such suspect is disabled and the rest run, while two suspects, or none,
// mean that nothing runs. The last row still runs its plugin because no user plugin is enabled.
test.each<[freezes: number, enabled: string[], starting: string[], running: string[], disabled: string[]]>([
	[1, [own, mine], [own, mine], [own, mine], []],
	[2, [own, mine], [own, mine], [own], [mine]],
	[2, [own, mine, other], [mine], [own, other], [mine]],
	[2, [own, mine, other], [mine, other], [], []],
	[2, [own, mine], [own], [], []],
	[2, [own], [own], [own], []],
])('after %i freezes of a window with %j, in which %j were starting, %j run', async (...given) => {
	const [freezes, enabled, starting, running, disabled] = given
	// Both entries must be stored before `hostPlugins()`, which reads them before its first await.
	localStorage.setItem('vellora:blocked-starts:main', String(freezes))
	sessionStorage.setItem('vellora:loading-plugins', JSON.stringify(starting))
	const seen = { running: [] as string[], disabled: [] as string[] }
	// Records the id instead of loading code; the state it returns has no error, so no failure
	// notice follows.
	vi.spyOn(pluginManager, 'enable').mockImplementation(async ({ id }) => {
		seen.running.push(id)
		return pluginManager.getState(id)
	})
	const startOneByOne = vi.spyOn(pluginManager, 'startOneByOne')
	const manifestOf = (id: string) => ({ id, name: id, version: '1.0.0', main: 'main.js' })
	answerPages({
		plugins: {
			appBlocker: () => undefined,
			listEnabled: () => enabled.map((id) => ({ id, manifest: manifestOf(id) })),
			getManifest: manifestOf,
			disable: (id) => {
				seen.disabled.push(id)
				return { success: true }
			},
		},
	})
	const stop = hostPlugins()
	const runsNone = () => localStorage.getItem('vellora:canvas-without-plugins') !== null
	// The stored flag must be present exactly when no plugin runs.
	await vi.waitFor(() => expect([seen, runsNone()]).toEqual([{ running, disabled }, running.length === 0]))
	expect(startOneByOne).toHaveBeenCalledTimes(starting.some((id) => id !== own) ? 1 : 0)
	stop()
})
