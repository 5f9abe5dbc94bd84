/*
 * Derives the phase and the delay of a job from its stored columns, with one row for each phase.
 */
import { expect, test } from 'vitest'
import { delayOf, jobPhase } from './jobs'

const vendorTaskId = 'task-1'
const error = 'Too many tasks'

// The last two rows differ only in `firstSubmitAt`, which alone decides whether a failed job is
// reclaimable.
test.each([
	['queued', { status: 'queued' }],
	['delayed', { status: 'queued', error }],
	['reclaiming', { status: 'queued', vendorTaskId, firstSubmitAt: 1 }],
	['ordering', { status: 'active' }],
	['making', { status: 'active', vendorTaskId, firstSubmitAt: 1 }],
	['completed', { status: 'completed', vendorTaskId, firstSubmitAt: 1 }],
	['reclaimable', { status: 'failed', error, vendorTaskId, firstSubmitAt: 1 }],
	['failed', { status: 'failed', error, vendorTaskId }],
] as const)('a job that is %s', (phase, job) => {
	expect(jobPhase(job)).toBe(phase)
	expect(delayOf(job)).toBe(phase === 'delayed' ? error : undefined)
	// With an error added, any job that hasn't ended counts as held up, even one already sent.
	expect(delayOf({ ...job, error })).toBe(job.status === 'queued' || job.status === 'active' ? error : undefined)
})
