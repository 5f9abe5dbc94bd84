/*
 * Runs plugin themes end to end on real files: plugins are written to disk, enabled, updated and
 * disabled, and the outcome is read through `listThemes` and the handlers of `themesRouter`. The
 * push to pages and the window manager are mocked, so `told` and `setWindowThemeSlots` show what
 * pages and windows would get. The theme list is cached in its module and outlives a test, so the
 * hook before each test first resets the disk and then lets the themes catch up.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { DEFAULT_THEME_PREFS, type ThemeRecord } from '#shared'
import { endless, startCodeHost } from '../../../tests/app/vendors/codeHost'
import type { zipOf } from '../../../tests/zipOf'
import { enabledPluginsFile, pluginsDir, themePrefsFile, userDataDir } from '../../core/paths'
import { setWindowThemeSlots } from '../../core/windowManager'
import { getPluginManifest } from '../plugins/manifest'
import { disablePlugin, enablePlugin, placePlugin } from '../plugins/pluginChanges'
import { followPlugins, letThemesFollowPlugins } from './followPlugins'
import { migrateLegacyThemeManifests } from './migrateLegacyThemeManifests'
import { listThemes } from './themeList'
import { themesRouter } from './themesRouter'

/** The events that were sent to pages, each with the themes at that moment. */
const told = vi.hoisted(() => [] as [event: string, payload: unknown, themes: Promise<ThemeRecord[]>][])
vi.mock('../../ipc/push', () => ({
	// Asks for the list at the very moment of the event, so a list that is still cached from
	// before the change would show up in `told`.
	broadcast: (event: string, payload: unknown) => void told.push([event, payload, listThemes()]),
}))
vi.mock('../../core/windowManager', () => ({ setWindowThemeSlots: vi.fn(), applyThemeToWindows: vi.fn() }))

const context = { senderId: 1 }
/**
 * Of these colours only `background` is expected to survive loading: the name `red-ish` and the
 * value `red` are dropped.
 */
const night = { appearance: 'dark', colors: { background: '#101014', 'red-ish': '#ff0000', primary: 'red' } }

/**
 * Strings are written as they are, so that a test can store broken JSON such as `{`. Other values
 * are turned into JSON.
 */
function write(folder: string, manifest: object, files: Record<string, unknown>): void {
	mkdirSync(folder, { recursive: true })
	for (const [name, value] of Object.entries({ 'manifest.json': manifest, ...files }))
		writeFileSync(join(folder, name), typeof value === 'string' ? value : JSON.stringify(value))
}

/**
 * Names the files by position: two themes become `0.json` and `1.json`, both listed in the
 * manifest. Everything must be on disk before `enablePlugin` runs.
 */
async function enable(id: string, ...themes: (object | string)[]): Promise<void> {
	const files = Object.fromEntries(themes.map((theme, at) => [`${at}.json`, theme]))
	write(join(pluginsDir, id), { id, name: `The ${id}`, version: '1.0.0', theme: { files: Object.keys(files) } }, files)
	await enablePlugin(id)
}

const ofPlugins = async () => (await listThemes()).filter(({ source }) => source === 'plugin')

followPlugins()
beforeEach(async () => {
	rmSync(pluginsDir, { recursive: true, force: true })
	mkdirSync(userDataDir, { recursive: true })
	writeFileSync(enabledPluginsFile, '[]')
	rmSync(themePrefsFile, { force: true })
	vi.spyOn(console, 'warn').mockReturnValue()
	// Must follow the resets above, as it makes the themes match the files. `told` is emptied
	// after it, so that events from catching up don't count for the test.
	await letThemesFollowPlugins()
	told.length = 0
})

test('a theme is listed with what it may set; others of its plugin have ids and names of their own', async () => {
	// `2.5rem` is 40px at the usual root size of 16px and is kept, while `41px` is dropped.
	await enable('night', { ...night, metrics: { 'radius-md': '2.5rem', 'radius-lg': '41px' }, vibrancy: 'none' })
	await enable('pair', night, { ...night, label: 'Dusk' })
	// Card falls back to the background, and primary and foreground to the defaults for a dark
	// theme, because only `background` is left.
	const preview = ['#101014', '#101014', '#7B2CFF', '#f5f5f7']
	const common = { appearance: 'dark', preview, source: 'plugin', colors: { background: '#101014' } }
	expect(await ofPlugins()).toEqual([
		{ ...common, id: 'night', label: 'The night', metrics: { 'radius-md': '2.5rem' }, vibrancy: 'none' },
		{ ...common, id: 'pair', label: 'The pair · 0' },
		{ ...common, id: expect.stringMatching(/^pair:[\da-f]{8}$/), label: 'Dusk' },
	])
})

test('a theme takes over what it does not set itself, as far as its parents are there', async () => {
	const theme = (parent: string | undefined, colors: object, more = {}) => ({
		...night,
		extends: parent,
		colors,
		...more,
	})
	// The chain runs from `a` over `b` to the missing `c`. So `a` inherits `ring` from `b` but
	// keeps its own `card` and appearance, and it doesn't take over the label `B`.
	await enable('a', theme('b', { card: '#aaa' }))
	await enable('b', theme('c', { card: '#bbb', ring: '#bbb' }, { appearance: 'light', label: 'B' }))
	// Extends itself, which ends the chain at the first step, because a theme counts as visited
	// from the start.
	await enable('d', theme('d', { card: '#ddd' }))
	await enable('e', theme('builtin-dark', { card: '#eee' }))
	// The first file is fine, but the broken second one keeps the whole plugin out of the list.
	await enable('broken', theme('b', {}), '{')
	expect((await ofPlugins()).map(({ id, label, appearance, colors }) => [id, label, appearance, colors])).toEqual([
		['a', 'The a', 'dark', { card: '#aaa', ring: '#bbb' }],
		['b', 'B', 'light', { card: '#bbb', ring: '#bbb' }],
		['d', 'The d', 'dark', { card: '#ddd' }],
		['e', 'The e', 'dark', { card: '#eee' }],
	])
	const warnings = vi.mocked(console.warn).mock.calls.flat().join('\n')
	expect(warnings).toContain('"a" extends "c", which is not installed')
	expect(warnings).toContain('"d" extends cycle through "d" ignored')
	expect(warnings).toContain('skipping "broken": theme file "1.json" is not valid JSON')
	// A built-in parent ends the chain before the lookup among plugin themes, so it isn't reported
	// as missing.
	expect(warnings).not.toContain('"e" extends')
})

test('the theme in use stays through its update, with new colours everywhere; when it goes, the built-in one comes', async () => {
	await enable('night', night)
	const picked = { ...DEFAULT_THEME_PREFS, darkTheme: 'night' }
	await themesRouter.setPrefs.handle([picked], context)
	told.length = 0
	const update = join(userDataDir, 'update')
	const manifest = { ...(await getPluginManifest('night'))!, version: '2.0.0' }
	write(update, manifest, { '0.json': { ...night, colors: { background: '#202024' } } })
	await placePlugin(manifest, update)
	// Pairs each event with the background of `night` in the list of that moment, or `undefined`
	// if the theme was gone.
	const seen = async () =>
		await Promise.all(
			told.map(async ([event, , themes]) => [
				event,
				(await themes).find(({ id }) => id === 'night')?.colors.background,
			]),
		)
	// No `theme:changed` may appear here: it would mean that the pick was lost between the removal
	// of the old version and the arrival of the new one.
	expect(await seen()).toEqual([
		['vellora:plugin:disable', '#101014'],
		['vellora:plugin:enable', '#202024'],
	])
	const slots = () => vi.mocked(setWindowThemeSlots).mock.lastCall![0].slots.dark
	expect(slots()).toEqual({ themeId: 'night', background: '#202024', vibrancy: 'default' })
	expect(await themesRouter.getPrefs.handle([{}], context)).toEqual(picked)

	told.length = 0
	await disablePlugin('night')
	// The new choice is announced before the plugin's own event, and by then the list no longer
	// holds the theme.
	expect(await seen()).toEqual([
		['theme:changed', undefined],
		['vellora:plugin:disable', undefined],
	])
	expect(told[0]![1]).toEqual(DEFAULT_THEME_PREFS)
	expect(slots()).toMatchObject({ themeId: 'builtin-dark' })
})

test('a look becomes a theme of its own, which nobody has picked yet', async () => {
	// The spaces around the colour and the default vibrancy are both expected to be missing from
	// the stored file.
	const look = { appearance: 'dark', colors: { background: ' #101014 ' }, vibrancy: 'default' } as const
	const save = async (label: string) => (await themesRouter.exportCurrent.handle([{ ...look, label }], context)).id
	// The four saves run at once, so equal names must still get different ids. A name without any
	// Latin letters gets the general id `custom-theme`.
	expect(await Promise.all(['Café Noir', 'Café Noir', '午夜', 'Résumé'].map(save))).toEqual([
		'cafe-noir',
		'cafe-noir-2',
		'custom-theme',
		're-sume',
	])
	expect(readFileSync(join(pluginsDir, 'cafe-noir/theme.json'), 'utf8')).toBe(
		'{\n\t"appearance": "dark",\n\t"colors": {\n\t\t"background": "#101014"\n\t}\n}\n',
	)
	expect(await getPluginManifest('cafe-noir')).toMatchObject({ name: 'Café Noir', integrity: expect.any(String) })
	// The stored file has no label, so each label comes from the manifest's name, and two themes
	// may share one.
	expect((await ofPlugins()).map(({ label }) => label)).toEqual(['Café Noir', 'Café Noir', '午夜', 'Résumé'])
	expect(await themesRouter.getPrefs.handle([{}], context)).toEqual(DEFAULT_THEME_PREFS)
})

test('a market theme can be looked at before it is installed; a flood in its archive is no trouble', async () => {
	const host = await startCodeHost()
	onTestFinished(host.close)
	onTestFinished(() => void vi.unstubAllEnvs())
	for (const [name, value] of Object.entries(host.env)) vi.stubEnv(name, value)
	const publish = (id: string, files: Parameters<typeof zipOf>[0], isPinned = false) => {
		const manifest = { id, name: 'Midnight', version: '1.0.0', theme: { files: ['night.json'] } }
		host.publish({ repo: `mei/${id}`, manifest, files: { 'night.json': JSON.stringify(night), ...files }, isPinned })
		return manifest
	}
	const reviewed = publish('reviewed', {}, true)
	// The newer release has an empty theme file. The preview still shows the colours of 1.0.0,
	// because that is the pinned release.
	host.release({ repo: 'mei/reviewed', manifest: { ...reviewed, version: '2.0.0' }, files: { 'night.json': '{}' } })
	// 21 MB of content is just over the 20 MB that a preview may take.
	publish('flood', { large: { content: Buffer.alloc(21 * 1024 * 1024), size: 21 * 1024 * 1024 } })
	publish('endless', {})
	// This download never ends by itself, so the size limit has to stop it.
	host.misbehave(/endless.*zip/, () => ({ body: endless() }))
	// Has no theme, so the answer is `null` before any archive is requested.
	host.release({ repo: 'mei/code', manifest: { id: 'code', name: 'Code', version: '1.0.0', main: 'main.js' } })
	const look = (id: string) => themesRouter.previewMarket.handle([{ repo: `mei/${id}` }], context)
	expect(await look('reviewed')).toEqual({ appearance: 'dark', colors: { background: '#101014' }, label: 'Midnight' })
	expect(await Promise.all(['flood', 'endless', 'code', 'none'].map(look))).toEqual([null, null, null, null])
	// The hook before the test removed this folder, so its absence shows that previews install
	// nothing.
	expect(existsSync(pluginsDir)).toBe(false)
})

test('the one theme file of earlier releases becomes a list', async () => {
	write(join(pluginsDir, 'old'), { id: 'old', theme: { file: 'dark.json', note: 'x' }, name: 'Old' }, {})
	// Already has a list, if an empty one, so it must stay as it is, even with `file` beside it.
	const current = { id: 'new', theme: { file: 'a.json', files: [] } }
	write(join(pluginsDir, 'new'), current, {})
	await migrateLegacyThemeManifests()
	// The second run must change nothing, as `old` has its list by now.
	await migrateLegacyThemeManifests()
	const manifestOf = (id: string) => JSON.parse(readFileSync(join(pluginsDir, id, 'manifest.json'), 'utf8'))
	expect(manifestOf('old')).toEqual({ id: 'old', theme: { note: 'x', files: ['dark.json'] }, name: 'Old' })
	expect(manifestOf('new')).toEqual(current)
})
