/*
 * Tests when `WakeScheduler` wakes the agent and what it tells it. The settings and the board go
 * through their real stores, while `send` and `notice` are mocks that record the calls. Most tests
 * call `drain` themselves instead of waiting for the timer, which `drain` clears first.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { CanvasNode } from '#shared'
import { writeBoardFile } from '../canvas/store'
import { saveAgentSettings } from './agentSettings'
import { WakeScheduler } from './wakeScheduler'

const item = (nodeLabel: string, error?: string) => ({ jobId: 'j', nodeLabel, type: 'image_gen', ok: !error, error })

beforeEach(async () => {
	await saveAgentSettings({})
})

/**
 * `isBusy` reads `state` anew at each call, so a test can make the agent busy or idle halfway
 * through.
 */
function newScheduler() {
	const state = { isBusy: false }
	const send = vi.fn(async (_text: string) => {})
	const notice = vi.fn()
	const isBusy = () => state.isBusy
	return {
		state,
		send,
		notice,
		scheduler: new WakeScheduler({ canvasId: 'zoo', isBusy, send, notice, onUserRefusal() {} }),
	}
}

test('all news of a few seconds wake the agent once, when it has time', async () => {
	// Only timeouts are faked, so other asynchronous work goes on as usual.
	vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
	const { state, send, scheduler } = newScheduler()
	scheduler.onSettled(item('Cat'))
	await vi.advanceTimersByTimeAsync(4000)
	scheduler.onSettled(item('Dog', 'Blocked'))
	scheduler.onPlanOutcome({ outcome: 'rejected', summary: '' })
	state.isBusy = true
	// The window opened with the first item and later news doesn't extend it, so the timer fires
	// at 5000 ms, within this step from 4000 to 6000. The agent is busy then, so the news stays
	// queued.
	await vi.advanceTimersByTimeAsync(2000)
	vi.useRealTimers()
	expect(send).not.toHaveBeenCalled()
	state.isBusy = false
	await scheduler.drain()
	// The second call finds nothing left, which shows that news is told once.
	await scheduler.drain()
	expect(send.mock.calls).toEqual([
		[
			[
				'[Vellora System Notification]',
				'User decided on the following canvas plans:',
				'- Plan "untitled" was rejected by the user, related tasks cancelled',
				'The following generation tasks just settled:',
				'- "Cat" (image_gen) completed, asset bound',
				'- "Dog" (image_gen) failed: Blocked',
				'Rejected plans were not applied. Check if subsequent steps depend on rejected content; ask the user what to adjust instead of continuing blindly.',
			].join('\n'),
		],
	])
})

test('an agent is told what people have removed before it hears of it', async () => {
	const { send, scheduler } = newScheduler()
	const save = (...nodes: Partial<CanvasNode>[]) =>
		writeBoardFile({ nodes: nodes as CanvasNode[], edges: [], layers: [] }, 'zoo')
	const made = { type: 'image_gen', ok: true }
	await save({ id: 'cat', label: 'The cat' }, { id: 'dog', label: 'The dog' })
	scheduler.onSettled({ ...made, nodeId: 'cat' })
	scheduler.onSettled({ ...made, nodeId: 'dog' })
	// `save` replaces the whole board, so this removes the dog and renames the cat after both have
	// settled. The message must follow this later board; without a node to name it, the dog is
	// called by its id.
	await save({ id: 'cat', label: 'The cat', name: 'Tom' })
	await scheduler.drain()
	const told = send.mock.lastCall?.[0].split('\n')
	expect(told).toContain('- "Tom" (image_gen) completed, asset bound')
	expect(told).toContain('- "dog" (image_gen) completed, its node is no longer on the canvas')
	expect(told).toContain('The user has removed what is no longer there: ask before you make it again.')
})

test('nobody is woken when that is switched off, nor for ever', async () => {
	const { send, notice, scheduler } = newScheduler()
	const wake = async () => {
		scheduler.onSettled(item('Cat'))
		await scheduler.drain()
	}
	// Ten wakes are sent. The eleventh meets the limit and gives a notice instead, until
	// `onUserPrompt` sets the count back to 0.
	for (let wakes = 0; wakes < 11; wakes++) await wake()
	expect(send).toHaveBeenCalledTimes(10)
	expect(notice).toHaveBeenLastCalledWith('Auto-run depth limit reached (10), please take over manually', 'warning')
	scheduler.onUserPrompt()
	await wake()
	expect(send).toHaveBeenCalledTimes(11)
	await saveAgentSettings({ autoRunChains: false })
	await wake()
	expect(send).toHaveBeenCalledTimes(11)
	expect(notice).toHaveBeenLastCalledWith('Auto-run is off, this wake discarded', 'info')
})
