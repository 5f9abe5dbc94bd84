// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { DEFAULT_THEME_PREFS, type ThemePrefs, type ThemeRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { startTheme } from './startTheme'
import { createThemeSession } from './themeSession'

/**
 * One colour is needed, because a stored theme without valid colours is not restored.
 */
const plugin = (id: string, appearance: 'light' | 'dark'): ThemeRecord => ({
	id,
	label: id,
	appearance,
	preview: ['', '', '', ''],
	source: 'plugin',
	colors: { background: '#101014' },
})

const root = document.documentElement
/** The state of the main process, and the preferences that were sent to it. */
let main: { prefs: ThemePrefs; themes: ThemeRecord[]; sent: ThemePrefs[] }
let push: ReturnType<typeof answerPages>['push']
/**
 * Does nothing until a page is opened, so that `afterEach` can call it after any test.
 */
let stop = () => {}

const stored = (key: string) => JSON.parse(localStorage.getItem(`vellora:theme-${key}`) ?? 'null')
/**
 * A timeout fires after the promise callbacks that are already queued, which lets the answers
 * reach the session.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))

/**
 * Follows the order of a page load: the stored look first, then the session. The wait lets the
 * first exchange with the main process end before a test makes its own choice.
 */
async function openPage() {
	startTheme()
	const session = createThemeSession()
	stop = session.start()
	await settle()
	return session
}

beforeEach(() => {
	localStorage.clear()
	// The quotes in the id are there to test its escaping in the CSS selector.
	main = { prefs: { ...DEFAULT_THEME_PREFS, mode: 'dark' }, themes: [plugin('night "1"', 'dark')], sent: [] }
	const themes = {
		list: () => ({ themes: main.themes }),
		getPrefs: () => main.prefs,
		setPrefs(prefs: ThemePrefs) {
			main.sent.push(prefs)
			// Answers with `builtin-light` whatever was sent, which plays the part of a
			// correction. `main.prefs` stays unchanged, so `getPrefs` does not return what was
			// sent.
			return { prefs: { ...prefs, lightTheme: 'builtin-light' } }
		},
	}
	push = answerPages({ themes }).push
})
// Removes the session's listeners, which would otherwise react during the next test.
afterEach(() => stop())

test('a plugin theme is on the page before anything else at the next load, and gone when a built-in one is picked', async () => {
	const session = await openPage()
	await session.setPrefs({ ...main.prefs, darkTheme: 'night "1"' })
	const css = document.getElementById('app-theme-custom')!.textContent
	// A quote has the character code 34, which is 22 in hexadecimal. The space after it ends the
	// CSS escape, so the `1` that follows is not read as part of the code.
	expect(css).toBe('html[data-theme="night \\22 1\\22 "] {\n\t--background: #101014;\n\tcolor-scheme: dark;\n}')
	stop()
	// Undoes the changes to the document but leaves the storage alone, as a reload would.
	document.getElementById('app-theme-custom')!.remove()
	root.removeAttribute('data-theme')
	root.className = ''

	// No session runs here, so the look can come only from storage.
	startTheme()
	expect([root.className, root.dataset.theme]).toEqual(['dark', 'night "1"'])
	expect(document.getElementById('app-theme-custom')!.textContent).toBe(css)

	// The session is not started, because `setPrefs` shows and stores a choice by itself.
	await createThemeSession().setPrefs(DEFAULT_THEME_PREFS)
	expect([root.dataset.theme, document.getElementById('app-theme-custom'), stored('active')]).toEqual([
		undefined,
		null,
		null,
	])
})

test('a theme installed after the list was read is shown as soon as another window picks it', async () => {
	await openPage()
	// The session has already read the old list, so it must ask again when the pushed preferences
	// name `fresh`.
	main.themes = [...main.themes, plugin('fresh', 'dark')]
	push('theme:changed', { ...main.prefs, darkTheme: 'fresh' })
	await settle()
	expect([root.dataset.theme, stored('active').id, stored('prefs').darkTheme]).toEqual(['fresh', 'fresh', 'fresh'])
})

test('a page follows the update of its theme, and shows it also while the plugin is being replaced', async () => {
	const session = await openPage()
	await session.setPrefs({ ...main.prefs, darkTheme: 'night "1"' })
	const [old] = main.themes
	// An update looks like a disable followed by an enable. In between, the list lacks the theme,
	// and the page must keep its colours instead of dropping to a built-in look.
	main.themes = []
	push('vellora:plugin:disable', 'night "1"')
	await settle()
	expect(root.dataset.theme).toBe('night "1"')
	// The id stays the same and so does `data-theme`; only the text of the style element shows the
	// update.
	main.themes = [{ ...old!, colors: { background: '#223344' } }]
	push('vellora:plugin:enable', { id: 'night "1"', name: 'Night', version: '2.0.0' })
	await settle()
	expect(document.getElementById('app-theme-custom')!.textContent).toContain('--background: #223344')
	expect(session.store.getState().themes).toEqual(main.themes)
})

test('the mode that an earlier version kept in the page moves to the main process once', async () => {
	localStorage.setItem('vellora:theme-mode', 'light')
	await openPage()
	// The first page has saved full preferences and removed the old key, so the second has nothing
	// to send.
	await openPage()
	expect(main.sent).toEqual([{ ...DEFAULT_THEME_PREFS, mode: 'light' }])
	expect(localStorage.getItem('vellora:theme-mode')).toBeNull()
})

test('what the main process corrects is shown and kept', async () => {
	const session = await openPage()
	// No theme is called `gone`. The answer names `builtin-light`, which must replace it in the
	// store and in storage.
	await session.setPrefs({ ...DEFAULT_THEME_PREFS, mode: 'light', lightTheme: 'gone' })
	expect(session.store.getState().prefs).toEqual({ ...DEFAULT_THEME_PREFS, mode: 'light' })
	expect(stored('prefs').lightTheme).toBe('builtin-light')
	expect(root.className).toBe('')
})

test('stored values that are no colours never reach the style sheet', () => {
	const store = (colors: object) =>
		localStorage.setItem('vellora:theme-active', JSON.stringify({ id: 'x', appearance: 'dark', colors }))
	// `startTheme` does not remove the attribute when it finds no usable theme, so one left by an
	// earlier test would spoil the check.
	root.removeAttribute('data-theme')
	// The first value would close the rule and start another. The second is a proper colour under
	// an unknown name. With both dropped no colour is left, so the theme is not applied at all.
	store({ primary: 'red; } * { display: none', wide: '#fff' })
	startTheme()
	expect(root.dataset.theme).toBeUndefined()
	// One good colour is enough to keep the theme: `primary` is trimmed and `card` left out.
	store({ primary: ' #fff ', card: 'url(x)' })
	startTheme()
	expect(document.getElementById('app-theme-custom')!.textContent).toContain('{\n\t--primary: #fff;\n\tcolor-scheme')
})
