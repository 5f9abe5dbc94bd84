/*
 * Checks how a theme choice travels from the router to the disk, the other pages and the windows,
 * with the last two mocked. The tests build on each other: the second one starts from the
 * preferences file that the first has stored.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { DEFAULT_THEME_PREFS } from '#shared'
import { themePrefsFile } from '../../core/paths'
import { setWindowThemeSlots } from '../../core/windowManager'
import { broadcast } from '../../ipc/push'
import { themesRouter } from './themesRouter'
import { restoreWindowTheme } from './windowTheme'

vi.mock('../../ipc/push', () => ({ broadcast: vi.fn() }))
vi.mock('../../core/windowManager', () => ({ setWindowThemeSlots: vi.fn(), applyThemeToWindows: vi.fn() }))

/**
 * Built-in themes have no colours of their own, so these backgrounds are the fallback ones.
 */
const slots = {
	light: { themeId: 'builtin-light', background: '#f7f7f8', vibrancy: 'default' },
	dark: { themeId: 'builtin-dark', background: '#1c1c20', vibrancy: 'default' },
}

beforeEach(() => {
	vi.mocked(setWindowThemeSlots).mockClear()
})

test('picks that do not fit become the built-in themes, on disk, in the answer and in the other windows', async () => {
	// `builtin-dark` exists but is no light theme, so it is replaced just like the unknown id.
	const wanted = { mode: 'dark', lightTheme: 'builtin-dark', darkTheme: 'unknown' } as const
	const stored = { ...DEFAULT_THEME_PREFS, mode: 'dark' }
	expect(await themesRouter.setPrefs.handle([wanted], { senderId: 7 })).toEqual({ prefs: stored })
	expect(JSON.parse(readFileSync(themePrefsFile, 'utf8'))).toEqual(stored)
	expect(broadcast).toHaveBeenCalledWith('theme:changed', stored, { except: 7 })
	expect(setWindowThemeSlots).toHaveBeenCalledWith({ mode: 'dark', slots })
})

test('the stored mode reaches the windows before the first one opens; a broken file counts as no choice', async () => {
	await restoreWindowTheme()
	expect(setWindowThemeSlots).toHaveBeenLastCalledWith({ mode: 'dark', slots })
	// `blue` is no valid mode, so the whole file is ignored and the default mode `auto` applies.
	writeFileSync(themePrefsFile, '{"mode":"blue"}')
	await restoreWindowTheme()
	expect(setWindowThemeSlots).toHaveBeenLastCalledWith({ mode: 'auto', slots })
})
