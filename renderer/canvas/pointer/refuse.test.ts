// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { createNode } from '../registry/nodeRegistry'
import { useView } from '../store'
import { mayConnect } from './refuse'

// The first timer would end at 3200 ms, so the banner at 6000 ms shows that the second refusal
// restarted it. That one ends at 6200 ms, before the check at 7000 ms.
test('each refusal can be read as long, also one that follows another', () => {
	vi.useFakeTimers()
	const node = createNode('image', 'a', { x: 0, y: 0 })
	const connect = () => mayConnect(node, node, [], 'canvas.connect.defaultRefuse')
	connect()
	vi.advanceTimersByTime(3000)
	connect()
	vi.advanceTimersByTime(3000)
	expect(useView.getState().refusal).toBeTruthy()
	vi.advanceTimersByTime(1000)
	expect(useView.getState().refusal).toBeUndefined()
	vi.useRealTimers()
})
