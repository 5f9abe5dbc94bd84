/*
 * Runs the seeding against real folders, one as the app's source and one as the installed plugin,
 * and reads back which version is left on disk.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { enabledPluginsFile, pluginsDir, userDataDir } from '../../core/paths'
import { disablePluginId } from './enabledPlugins'
import { seedPublishAdaptersPlugin } from './seedPublishAdapters'

const ID = 'vellora.publish-adapters'
const source = join(userDataDir, 'source')
const installed = join(pluginsDir, ID)

/**
 * `main.js` holds the version too, so a test notices if only one of the two files was replaced.
 */
const write = (folder: string, version: string) => {
	mkdirSync(folder, { recursive: true })
	writeFileSync(join(folder, 'manifest.json'), JSON.stringify({ id: ID, name: 'Publishing', version, main: 'main.js' }))
	writeFileSync(join(folder, 'main.js'), `// ${version}`)
}
beforeEach(() => {
	vi.stubEnv('VELLORA_PUBLISH_ADAPTERS_SRC', source)
	vi.spyOn(console, 'log').mockReturnValue()
})

// Parts are compared as numbers, so 1.9 is older than 1.10.0. A missing part counts as 0, which
// makes 1.2 equal to 1.2.0. The `x` becomes NaN, which is never less, so 1.x stays.
test.each([
	['1.9', '1.10.0', '1.10.0'],
	['2.0.0', '1.10.0', '2.0.0'],
	['1.2', '1.2.0', '1.2'],
	['1.x', '1.2.0', '1.x'],
])('an installed %s meets the %s of the app: %s stays, enabled', async (before, ours, after) => {
	write(installed, before)
	write(source, ours)
	// Disabled first, so that the last expectation proves that seeding enables the plugin even if
	// it copies nothing.
	await disablePluginId(ID)
	await seedPublishAdaptersPlugin()
	expect(readFileSync(join(installed, 'main.js'), 'utf8')).toBe(`// ${after}`)
	expect(JSON.parse(readFileSync(join(installed, 'manifest.json'), 'utf8')).version).toBe(after)
	expect(JSON.parse(readFileSync(enabledPluginsFile, 'utf8'))).toEqual([ID])
})

test('an app that was not built goes without', async () => {
	const warn = vi.spyOn(console, 'warn').mockReturnValue()
	vi.stubEnv('VELLORA_PUBLISH_ADAPTERS_SRC', join(userDataDir, 'nowhere'))
	await seedPublishAdaptersPlugin()
	expect(warn).toHaveBeenCalledWith(expect.stringContaining('source missing'))
})
