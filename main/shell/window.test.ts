import { afterEach, expect, test, vi } from 'vitest'
import type { CdpConnection } from './cdp'
import { AppWindow } from './window'

const SIZE = { width: 800, height: 600, minWidth: 100, minHeight: 100 }

afterEach(() => vi.useRealTimers())

test('a page that hangs is told of once, and starts anew with a renderer of its own', async () => {
	vi.useFakeTimers()
	let hangs = false
	const calls: string[] = []
	const send = async (method: string) => {
		if (method === 'Runtime.evaluate') return hangs ? new Promise(() => {}) : {}
		calls.push(method)
		return {}
	}
	const cdp = { send, listen: () => () => {} } as unknown as CdpConnection
	const options = { role: '', title: '', background: '#fff', mayNavigate: () => true, ...SIZE }
	const window = new AppWindow(1, options, cdp, 'target', 'session')
	const unresponsive = vi.fn()
	window.on('unresponsive', unresponsive)
	window.on('gone', () => void window.reload())

	await window.load('http://page/')
	await vi.advanceTimersByTimeAsync(60_000)
	expect(unresponsive).not.toHaveBeenCalled()
	hangs = true
	await vi.advanceTimersByTimeAsync(60_000)
	expect(unresponsive).toHaveBeenCalledOnce()

	await window.reload()
	window.markGone('crashed')
	expect(calls).toEqual(['Page.navigate', 'Page.crash', 'Page.navigate'])
	window.markClosed()
})
