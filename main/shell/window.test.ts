/*
 * Drives `AppWindow` over a fake connection, where each test's `send` plays the browser and notes
 * the commands that matter. No browser events arrive, so the tests call `markGone` and
 * `markClosed` themselves. Fake timers let the probes and repeated requests run without real
 * waiting.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { CdpConnection } from './cdp'
import { AppWindow } from './window'

function windowOn(send: (method: string, params: object) => Promise<unknown>): AppWindow {
	// `listen` has to return a function, because the constructor registers the result as a
	// listener for `closed`.
	const cdp = { send, listen: () => () => {} } as unknown as CdpConnection
	const size = { width: 800, height: 600, minWidth: 100, minHeight: 100 }
	const options = { role: '', title: '', background: '#fff', mayNavigate: () => true, ...size }
	return new AppWindow(1, options, cdp, 'target', 'session')
}

afterEach(() => vi.useRealTimers())

test('a page that hangs is told of once, and starts anew with a renderer of its own', async () => {
	vi.useFakeTimers()
	let hangs = false
	const calls: string[] = []
	const window = windowOn(async (method) => {
		if (method === 'Runtime.evaluate') return hangs ? new Promise(() => {}) : {}
		calls.push(method)
		return {}
	})
	const unresponsive = vi.fn()
	window.on('unresponsive', unresponsive)
	window.on('gone', () => void window.reload())

	await window.load('http://page/')
	await vi.advanceTimersByTimeAsync(60_000)
	expect(unresponsive).not.toHaveBeenCalled()
	hangs = true
	// The ticks after 5, 10 and 15 seconds raise `missed` to 3, and the one after 20 emits. Later
	// ticks count past 3, so none emits again.
	await vi.advanceTimersByTimeAsync(60_000)
	expect(unresponsive).toHaveBeenCalledOnce()

	await window.reload()
	// `markGone` makes the window count as responsive before it emits `gone`, so the listener's
	// `reload` navigates instead of crashing the page again.
	window.markGone('crashed')
	expect(calls).toEqual(['Page.navigate', 'Page.crash', 'Page.navigate'])
	window.markClosed()
})

test('a window closes also when the browser forgets the first wish', async () => {
	vi.useFakeTimers()
	let wishes = 0
	const window = windowOn(async (method) => {
		if (method === 'Page.close' && ++wishes === 2) window.markClosed()
	})
	const closed = window.close()
	// The second wish goes out after 300 ms and closes the window. A timer left running would add
	// more at 600 and 900.
	await vi.advanceTimersByTimeAsync(1_000)
	await closed
	expect(wishes).toBe(2)
})

test('on a small screen a window ends above the lower edge', async () => {
	const sent: object[] = []
	const window = windowOn(async (method, params) => {
		if (method === 'Runtime.evaluate') return { result: { value: [1093, 614] } }
		if (method === 'Browser.setWindowBounds') sent.push(params)
		return { windowId: 1, bounds: {} }
	})
	// The height is 614 less 40 for the title bar, and the width of 800 fits into 1093.
	await window.setSize(800, 680)
	expect(sent).toEqual([{ windowId: 1, bounds: { width: 800, height: 574 } }])
})
