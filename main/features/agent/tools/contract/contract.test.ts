/*
 * Checks the three pure parts of a task's contract: how a submitted result is held against
 * conditions, how a turn's clock and budget work, and how tool arguments are shortened for one
 * line. Times are passed in as numbers, except where the clock itself is under test.
 */
import { expect, test, vi } from 'vitest'
import { budgetBreach, countAsking, DEFAULT_JOB_BUDGET, freshSpend } from './budget'
import { checkSubmission } from './submitResult'
import { summarizeArgs } from './summarizeArgs'

/**
 * Leaves `probe` out when none is given, because a missing probe changes the wording of a problem.
 */
const artifact = (probe?: object) => ({ assetUrl: 'u', kind: 'video', ...(probe && { probe }) })
const done = (...artifacts: object[]) => ({ status: 'done', artifacts })

test.each([
	[
		done(),
		{ kind: 'artifactExists' },
		["artifacts: a 'done' result needs at least one artifact", 'artifactExists: no artifact was submitted'],
	],
	[{ status: 'failed', artifacts: [] }, { kind: 'artifactExists' }, []],
	[done(artifact({ durationSec: 5.2 })), { kind: 'durationSec', value: 5 }, []],
	[
		done(artifact({ durationSec: 5.21 })),
		{ kind: 'durationSec', value: 5 },
		['durationSec: no submitted artifact satisfies 5'],
	],
	[
		done(artifact()),
		{ kind: 'hasAudio', value: true },
		["hasAudio: no submitted artifact satisfies true (include the artifact's probe so this can be checked)"],
	],
	[{ status: 'done' }, { kind: 'artifactExists' }, [expect.stringMatching(/^artifacts: /)]],
] as const)('%j is checked against %j', (input, item, problems) => {
	expect(checkSubmission(input, { acceptance: [item] }).problems).toEqual(problems)
})

test('the clock of a turn stands while the person is asked', () => {
	const spend = freshSpend(0)
	const breachAt = (seconds: number) => budgetBreach(spend, DEFAULT_JOB_BUDGET, seconds * 1000)
	countAsking(spend, true, 600_000)
	countAsking(spend, true, 700_000)
	// The clock stands at 600 s, the first call, since a second one doesn't move `askingSince`.
	expect(breachAt(9000)).toBeUndefined()
	countAsking(spend, false, 9_000_000)
	// The answer at 9000 s moves the start from 0 to 8400 s, so 10,200 s is exactly the 1800 s
	// allowed.
	expect(breachAt(10_200)).toBeUndefined()
	expect(breachAt(10_201)).toContain('longer than its time budget')
})

test('hours in which the computer slept are not those of a turn', async () => {
	vi.useFakeTimers()
	vi.resetModules()
	const { budgetBreach, freshSpend } = await import('./budget')
	const spend = freshSpend()
	vi.setSystemTime(Date.now() + 8 * 3_600_000)
	expect(budgetBreach(spend, DEFAULT_JOB_BUDGET)).toBeUndefined()
	vi.advanceTimersByTime(1_801_000)
	expect(budgetBreach(spend, DEFAULT_JOB_BUDGET)).toContain('longer than its time budget')
	vi.useRealTimers()
})

test('what a tool was asked for is told in short, without secrets', () => {
	const asked = {
		apiKey: 'x',
		auth_token: 'x',
		sessionId: 's',
		prompt: 'p'.repeat(100),
		a: { b: { c: 1 } },
		list: [1, 2, 3, 4],
	}
	expect(JSON.parse(summarizeArgs(asked, 1000))).toEqual({
		...{ apiKey: '[redacted]', auth_token: '[redacted]', sessionId: 's' },
		...{ prompt: `${'p'.repeat(57)}…`, a: { b: '{…}' }, list: [1, 2, 3] },
	})
	// Three texts of 59 characters make 187 characters of JSON, which are cut to 99 and an
	// ellipsis.
	expect(
		summarizeArgs(
			Array.from({ length: 3 }, () => 'x'.repeat(59)),
			100,
		),
	).toHaveLength(100)
})
