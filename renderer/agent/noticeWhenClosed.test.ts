// @vitest-environment jsdom
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import type { ChatItem } from '#shared'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { toast } from '../ui'
import { noticeWhenClosed } from './noticeWhenClosed'
import { useAgent } from './useAgent'

// Only the two toast functions are replaced, so the notice can be counted without being drawn. The
// rest of the module stays real.
vi.mock('../ui', async (load) => ({ ...(await load<object>()), toast: vi.fn(), endToast: vi.fn() }))

/**
 * Replaces all entries at once. The store calls its subscribers synchronously, so the effect can
 * be checked on the next line.
 */
const ask = (...states: string[]) =>
	useAgent.setState({ entries: states.map((state) => ({ kind: 'permission', state }) as unknown as ChatItem) })
const isMarked = () => useWorkspace.getState().isAgentWaiting === true

afterEach(() => vi.useRealTimers())

test('each question of the agent is announced once, and leaves a mark until it is answered', () => {
	vi.useFakeTimers()
	onTestFinished(noticeWhenClosed())
	ask('pending')
	expect([vi.mocked(toast).mock.calls.length, isMarked()]).toEqual([1, false])
	// Longer than the 8000 ms for which the notice is shown.
	vi.advanceTimersByTime(10_000)
	expect(isMarked()).toBe(true)
	ask('pending', 'pending')
	expect(vi.mocked(toast)).toHaveBeenCalledTimes(2)
	vi.advanceTimersByTime(10_000)
	// One question is left of two, so the mark has to stay without another notice.
	ask('allowed', 'pending')
	expect(isMarked()).toBe(true)
	ask('allowed', 'allowed')
	expect(isMarked()).toBe(false)
})
