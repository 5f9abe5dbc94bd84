// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { LocaleProvider } from '../../core/locale'
import type { PushListener } from '../../core/pageBridge'
import { UpdateSection } from './UpdateSection'

/**
 * Keeps one listener for each channel, which `push` calls in place of the main process.
 */
const listeners = new Map<string, PushListener>()
/**
 * What `invoke` returns for a channel. Channels without an entry, such as `start-download`, get
 * `undefined`.
 */
let answers: Record<string, unknown>
let calls: string[]
/**
 * The empty object takes the place of the event, which listeners receive before the payload. A
 * channel without a listener is passed over silently.
 */
const push = (channel: string, payload?: unknown) => act(async () => void listeners.get(channel)?.({}, payload))
const button = () => screen.getByRole<HTMLButtonElement>('button')
/**
 * The status text and the label of the button. `getByRole` throws if there isn't exactly one
 * button, so this checks that too.
 */
const shown = () => [document.querySelector('[aria-live]')?.textContent, button().textContent]
const press = () => act(async () => void fireEvent.click(button()))

beforeEach(async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	answers = { 'update-status:get': null }
	calls = []
	globalThis.pageBridge = {
		channels: {
			invoke: async (channel: string) => {
				calls.push(channel)
				return answers[channel]
			},
			on: (channel: string, listener: PushListener) => listeners.set(channel, listener),
			removeListener: (channel: string) => listeners.delete(channel),
		},
	} as unknown as typeof globalThis.pageBridge
	// Waits until the effects have subscribed and the first status has been answered, so that a
	// test can push at once.
	await act(async () => {
		render(
			<LocaleProvider>
				<UpdateSection version="1.0.0" />
			</LocaleProvider>,
		)
	})
})
afterEach(() => {
	// Unmounting ends the subscriptions, so it comes before the bridge is taken away.
	cleanup()
	globalThis.pageBridge = undefined
})

test('from the check to the restart', async () => {
	expect(shown()).toEqual(['Installed version', 'Check for updates'])
	await push('update-can-available', { update: true, version: '1.0.0', newVersion: '1.1.0' })
	expect(shown()).toEqual(['Version 1.1.0 is available', 'Download update'])
	await press()
	await push('download-progress', { percent: 40 })
	expect(shown()[0]).toBe('Downloading 1.1.0')
	await push('update-downloaded')
	expect(shown()).toEqual(['Update downloaded', 'Restart to install'])
	await press()
	// The first call comes from mounting, the other two from the two clicks. The pushed messages
	// cause no calls.
	expect(calls).toEqual(['update-status:get', 'start-download', 'quit-and-install'])
	expect(button().getAttribute('aria-busy')).toBe('true')
	// The error puts `percent` back from 100 to 0 and ends `installing`, so the button offers a
	// check again.
	await push('update-error', { message: 'The disk has no room to unpack the update' })
	expect(shown()).toEqual(['Update failed', 'Check for updates'])
	expect(document.body.textContent).toContain('no room')
})

test('who leaves the beta channel is not offered the beta version that was downloaded', async () => {
	await push('update-can-available', { update: true, version: '1.0.0', newVersion: '1.1.0-beta.1' })
	await push('update-downloaded')
	// A new status drops a finished download, so `percent` falls from 100 to 0. Without that the
	// button would still offer to install the beta version.
	await push('update-can-available', { update: false, version: '1.0.0', newVersion: '1.0.0' })
	expect(shown()).toEqual(['Up to date', 'Check for updates'])
})

test('after a download that broke off people can check again', async () => {
	await push('update-can-available', { update: true, version: '1.0.0', newVersion: '1.1.0' })
	await push('download-progress', { percent: 40 })
	await push('update-error', { message: 'The download stands still' })
	expect(shown()).toEqual(['Update failed', 'Check for updates'])
	// At 40 percent the check button would be disabled, so this holds only because the error has
	// reset `percent`.
	expect(button().disabled).toBe(false)
	expect(document.body.textContent).toContain('stands still')
	// The call itself succeeds, and the failure is part of its answer. The text shown comes from
	// the inner `error`, not from the outer `message`.
	answers['check-update'] = { message: 'Network error', error: { message: 'No connection' } }
	await press()
	expect(document.body.textContent).toContain('No connection')
})
