import { createStore } from 'zustand/vanilla'
import { type Appearance, BUILTIN_DARK, BUILTIN_LIGHT, isThemePrefs, type ThemePrefs, type ThemeRecord } from '#shared'
import { ipcClient } from '../ipcClient'
import { getBridgeChannels, onPush } from '../pageBridge'
import { parseJson } from '../pageStorage'
import { applyCustomTheme, clearCustomTheme, storeActiveTheme } from './activeTheme'
import {
	applyDarkClass,
	hasStoredThemePrefs,
	lightPreference,
	loadThemePrefs,
	readLegacyThemeMode,
	resolveThemeMode,
	saveThemePrefs,
	THEME_PREFS_KEY,
} from './storedPrefs'

export interface ThemeState {
	prefs: ThemePrefs
	resolved: Appearance
	/** Empty until loaded. */
	themes: ThemeRecord[]
}

const isSame = (first: ThemePrefs, second: ThemePrefs): boolean => JSON.stringify(first) === JSON.stringify(second)

const wantedThemeId = ({ mode, darkTheme, lightTheme }: ThemePrefs): string =>
	resolveThemeMode(mode) === 'dark' ? darkTheme : lightTheme

/** One page's theme: shows the preferences, keeps them in step with the main process and the other windows. */
export function createThemeSession() {
	const prefs = loadThemePrefs()
	const store = createStore<ThemeState>(() => ({ prefs, resolved: resolveThemeMode(prefs.mode), themes: [] }))
	const current = () => store.getState().prefs

	let readings = 0
	let newest = 0

	async function refreshThemes(): Promise<void> {
		if (!getBridgeChannels()) return
		const reading = ++readings
		const { themes } = await ipcClient.themes.list.invoke({})
		// An answer that arrives after a newer one is ignored, because a new theme may be missing in it.
		if (reading < newest) return
		newest = reading
		store.setState({ themes })
	}

	const findTheme = (prefs: ThemePrefs) => store.getState().themes.find(({ id }) => id === wantedThemeId(prefs))

	async function show(prefs: ThemePrefs): Promise<void> {
		store.setState({ prefs })
		const id = wantedThemeId(prefs)
		if (!findTheme(prefs) && id !== BUILTIN_LIGHT && id !== BUILTIN_DARK) {
			// The theme's plugin may have been installed after the list was read.
			await refreshThemes().catch(() => {})
			if (current() !== prefs) return
		}
		const resolved = resolveThemeMode(prefs.mode)
		applyDarkClass(resolved)
		applyRecord(findTheme(prefs))
		store.setState({ resolved })
	}

	/** Reads the themes again after a plugin was enabled or disabled, because plugins bring themes. */
	async function followPlugins(): Promise<void> {
		await refreshThemes()
		// If the theme is missing, its plugin may only be updating, so the page keeps the colours. If the plugin was
		// removed, the main process sends other preferences.
		if (findTheme(current())) await show(current())
	}

	async function adopt(prefs: ThemePrefs): Promise<void> {
		saveThemePrefs(prefs)
		await show(prefs)
	}

	/** Shown and stored at once; the main process may correct the choice. */
	async function setPrefs(prefs: ThemePrefs): Promise<void> {
		const shown = adopt(prefs)
		if (getBridgeChannels()) {
			const answer = await ipcClient.themes.setPrefs.invoke(prefs).catch(() => undefined)
			if (answer && current() === prefs) await adopt(answer.prefs)
		}
		await shown
	}

	async function followMainProcess(): Promise<void> {
		const before = current()
		const [stored] = await Promise.all([ipcClient.themes.getPrefs.invoke({}), refreshThemes()])
		const legacyMode = hasStoredThemePrefs() ? undefined : readLegacyThemeMode()
		const wanted = legacyMode ? { ...stored, mode: legacyMode } : stored
		// A choice made while the answer was on its way is the newer one.
		if (current() !== before) return
		await adopt(isSame(wanted, stored) ? stored : (await ipcClient.themes.setPrefs.invoke(wanted)).prefs)
	}

	function start(): () => void {
		// If this fails, the page keeps the look that `startTheme` has restored.
		if (getBridgeChannels()) followMainProcess().catch(() => {})
		const onPlugins = () => void followPlugins().catch(() => {})
		const stops = [
			onPush('theme:changed', (prefs) => {
				if (isThemePrefs(prefs)) void adopt(prefs)
			}),
			onPush('vellora:plugin:enable', onPlugins),
			onPush('vellora:plugin:disable', onPlugins),
		]
		const listening = new AbortController()
		const { signal } = listening
		const onStorage = ({ key, newValue }: StorageEvent) => {
			const prefs = key === THEME_PREFS_KEY && parseJson(newValue)
			if (isThemePrefs(prefs)) void show(prefs)
		}
		const onFocus = () => {
			const prefs = loadThemePrefs()
			if (!isSame(prefs, current())) void show(prefs)
		}
		const onSystemChange = () => {
			if (current().mode === 'auto') void show(current())
		}
		window.addEventListener('storage', onStorage, { signal })
		window.addEventListener('focus', onFocus, { signal })
		lightPreference()?.addEventListener('change', onSystemChange, { signal })
		return () => {
			for (const stop of stops) stop()
			listening.abort()
		}
	}

	return { store, start, setPrefs, refreshThemes }
}

/** Only themes of plugins bring colours; the built-in looks are the pages' own style sheet. */
function applyRecord(record: ThemeRecord | undefined): void {
	if (record?.source !== 'plugin') {
		clearCustomTheme()
		storeActiveTheme()
		return
	}
	const { id, appearance, colors, metrics, vibrancy } = record
	const theme = { id, appearance, colors, ...(metrics && { metrics }), ...(vibrancy && { vibrancy }) }
	applyCustomTheme(theme)
	storeActiveTheme(theme)
}
