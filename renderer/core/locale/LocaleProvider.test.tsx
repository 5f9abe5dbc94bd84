// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PushListener } from '../pageBridge'
import { LocaleProvider, useLocale } from './LocaleProvider'

/**
 * Holds one listener per channel, so that a test can call it as a push from the main process
 * would.
 */
const pushListeners = new Map<string, PushListener>()
/**
 * Has to return a promise, because the client chains `.catch` on the result.
 */
const invoke = vi.fn(async () => ({ success: true }))

beforeEach(() => {
	// In place before the render, because the provider begins to listen in an effect when it
	// mounts.
	globalThis.pageBridge = {
		channels: {
			invoke,
			on: (channel: string, listener: PushListener) => pushListeners.set(channel, listener),
			removeListener: (channel: string) => pushListeners.delete(channel),
		},
	} as unknown as typeof globalThis.pageBridge
	// The tests count on a start without a stored choice, which gives zh-CN.
	localStorage.clear()
	invoke.mockClear()
	render(
		<LocaleProvider>
			<CloseButton />
		</LocaleProvider>,
	)
})
afterEach(() => {
	// Unmounts while the bridge still exists, because the provider takes its listeners off at that
	// point.
	cleanup()
	globalThis.pageBridge = undefined
})

function CloseButton() {
	const { t, setLocale } = useLocale()
	return (
		<button type="button" onClick={() => setLocale('en-US')}>
			{t('common.close')}
		</button>
	)
}
/**
 * The button's text shows the context's language, and `lang` shows that the effect on the document
 * ran too. For en-US, `lang` is the shorter "en".
 */
const shown = () => [screen.getByRole('button').textContent, document.documentElement.lang]

test('a pick switches this window, is kept, and goes to the other windows once', () => {
	expect(shown()).toEqual(['关闭', 'zh-CN'])
	act(() => screen.getByRole('button').click())
	expect(shown()).toEqual(['Close', 'en'])
	expect(localStorage.getItem('vellora:locale')).toBe('en-US')
	// Compares the whole list of calls, so a second message would fail the test. The path ends
	// before `invoke`, and the language is the only argument.
	expect(invoke.mock.calls).toEqual([['ipc:invoke', { payload: 'invoke', args: [['locale', 'set'], ['en-US']] }]])
})

test.each<[string, () => void]>([
	['a push event', () => pushListeners.get('locale:changed')?.({}, 'en-US')],
	[
		'a storage event',
		() => window.dispatchEvent(new StorageEvent('storage', { key: 'vellora:locale', newValue: 'en-US' })),
	],
	[
		'focus after a missed notice',
		() => {
			// Browsers send no storage event to the window that made the change, so only the focus
			// below can bring this choice.
			localStorage.setItem('vellora:locale', 'en-US')
			window.dispatchEvent(new Event('focus'))
		},
	],
])('%s brings the choice of another window, and nothing echoes', (_name, notify) => {
	act(notify)
	expect(shown()).toEqual(['Close', 'en'])
	// A choice from elsewhere must go into the state without `setLocale`. Otherwise each window
	// would send on what it has just heard.
	expect(invoke).not.toHaveBeenCalled()
})

test('languages the app does not speak are ignored', () => {
	act(() => {
		pushListeners.get('locale:changed')?.({}, 'fr-FR')
		// `newValue` is `null` when the entry was removed, and that must not change the language
		// either.
		window.dispatchEvent(new StorageEvent('storage', { key: 'vellora:locale', newValue: null }))
	})
	expect(shown()).toEqual(['关闭', 'zh-CN'])
})
