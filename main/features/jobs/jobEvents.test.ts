/*
 * Checks that changes to many jobs reach a subscriber as one batch with the latest state of each,
 * and that the store already returns that state when the batch arrives.
 */
import { expect, test, vi } from 'vitest'
import type { JobEvent, JobRecord } from '#shared'
import { jobEvents } from './jobEvents'
import { jobStore } from './jobStore'

test('pages hear of hundreds of jobs at once, of each the latest, and find what they heard', async () => {
	const heard: JobEvent[][] = []
	const found: (string | undefined)[] = []
	const subscription = jobEvents.subscribe(async (events) => {
		heard.push(events)
		found.push((await jobStore.get('0'))?.status)
	})
	const ids = Array.from({ length: 300 }, (_, index) => `${index}`)
	const job = { type: 'video_gen', status: 'active', progress: 5, input: { shotId: 's' }, attempts: 0, createdAt: 1 }
	await Promise.all(ids.map((id) => jobStore.create({ ...job, id } as JobRecord)))
	await jobStore.update('0', { status: 'completed' })
	// The callback returns false, and job 1 is still expected as 'ordering', like the untouched
	// jobs.
	await jobStore.update('1', { progress: 10 }, () => false)
	await vi.waitFor(() => expect(found).toEqual(['completed']))
	const phaseOf = (jobId: string) => (jobId === '0' ? 'completed' : 'ordering')
	// One inner array means one delivery: 300 events in creation order, with job 0 present once,
	// as 'completed', despite its create and update.
	expect(heard).toEqual([ids.map((jobId) => ({ jobId, phase: phaseOf(jobId), shotId: 's' }))])
	subscription.unsubscribe()
})
