// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { TraceAnswer, TraceSpan } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { answerConfirm } from '../../ui'
import { TraceWindow } from './TraceWindow'

/**
 * A span without an end gets the status 'unset', as one that still runs. The name equals the id,
 * so rows can be found by it.
 */
const span = (id: string, parentId: string | null, startTime: number, endTime: number | null): TraceSpan => ({
	...{ id, parentId, startTime, endTime, traceId: 't', name: id, attributes: {}, events: [] },
	status: endTime === null ? 'unset' : 'ok',
})
/**
 * The async form also lets promises settle between timers, and `act` applies the state updates
 * before the next check.
 */
const after = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test('a trace is a tree of what goes on, whose pieces open, and is asked for as long as it is looked at', async () => {
	vi.useFakeTimers()
	localStorage.setItem('vellora:locale', 'en-US')
	// jsdom does no layout, so every width would be 0 without this.
	vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(500)
	const turn = span('turn', null, 1000, null)
	const job = { ...span('job', 'turn', 1200, 2434), attributes: { costUsd: 0.04 } }
	// Out of order on purpose. The parent of 'stray' isn't in the list, so it must become a root.
	let trace: TraceAnswer = { spans: [span('stray', 'gone', 2000, 2999), turn, job, span('call', 'turn', 1100, 1200)] }
	const query = vi.fn(() => trace)
	const clear = vi.fn()
	answerPages({ trace: { query, clear } })
	render(
		<LocaleProvider>
			<TraceWindow />
		</LocaleProvider>,
	)
	await after(0)
	const rows = screen.getAllByRole('button', { expanded: false })
	expect(rows.map((row) => [row.textContent, row.style.paddingLeft])).toEqual([
		['turn...', '16px'],
		['call100ms', '32px'],
		['job1.2s', '32px'],
		['stray999ms', '16px'],
	])
	// From the start of 'call' to the end of 'stray': 2999 - 1100 = 1899 ms. The running turn
	// doesn't count.
	expect(screen.getByText('Total time').parentElement!.textContent).toContain('1.9s')
	fireEvent.click(screen.getByText('job'))
	expect(screen.getByText('1.23s')).toBeTruthy()
	expect(screen.getByText(/"costUsd": 0.04/)).toBeTruthy()

	trace = { spans: [{ ...turn, endTime: 3000 }] }
	await after(1000)
	// Once in the turn's row and once in the total, both 3000 - 1000.
	expect(screen.getAllByText('2.0s')).toHaveLength(2)
	// With all spans ended, the next query is due only after 5000 ms.
	await after(4900)
	expect(query).toHaveBeenCalledTimes(2)

	fireEvent.click(screen.getByText('Clear'))
	answerConfirm(true)
	await after(0)
	expect(clear).toHaveBeenCalled()
	// Clearing empties the cached answer itself, so no new query is needed for this.
	expect(screen.getByText('No trace data yet')).toBeTruthy()
	trace = { spans: [], reason: 'not-found' }
	await after(5000)
	expect(screen.getByText('This trace has been cleaned up or never existed')).toBeTruthy()
})
