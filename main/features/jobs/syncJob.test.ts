/*
 * Runs small pieces of work through `runSyncJob` and compares what the caller gets with what the
 * store has recorded. The first two tests each have a `JobStore` of their own, while the last one
 * uses the shared store, because it cancels through the shared `jobEngine`.
 */
import { expect, test, vi } from 'vitest'
import { jobEngine } from './jobEngine'
import { JobStore, jobStore } from './jobStore'
import { runSyncJob } from './syncJob'

test('work that is waited for is listed while it runs, and reports no more often than it may', async () => {
	const store = new JobStore(':memory:')
	let time = 0
	const options = { store, now: () => time, jobId: 'j', nodeId: 'n', minResultWriteMs: 1500 }
	const seen: unknown[] = []
	const input = { url: '/a' }
	const outcome = await runSyncJob('video_op', input, options, async (report) => {
		// The loop assigns the variable that `now` reads, so each round moves the job's clock.
		for (time of [1400, 1600, 3000, 3100]) {
			await report({ progress: time / 100 })
			seen.push((await store.get('j'))?.progress)
		}
		return { path: '/a' }
	})
	// The job starts with 10. The report at 1400 comes too early and is dropped, 1600 is stored,
	// 3000 is only 1400 ms later, and 3100 is exactly 1500 ms later, which suffices.
	expect(seen).toEqual([10, 16, 16, 31])
	expect(outcome).toEqual({ jobId: 'j', result: { path: '/a' } })
	const done = { status: 'completed', progress: 100, nodeId: 'n', startedAt: 0, finishedAt: 3100 }
	expect(await store.get('j')).toMatchObject({ ...done, input, result: { path: '/a' } })
})

test('work that fails or was cancelled is listed as such', async () => {
	const store = new JobStore(':memory:')
	const failing = runSyncJob('publish', {}, { store, jobId: 'a' }, () => Promise.reject('no words'))
	await expect(failing).rejects.toBe('no words')
	expect(await store.get('a')).toMatchObject({ status: 'failed', error: 'no words' })

	const cancelled = runSyncJob('publish', {}, { store, jobId: 'b' }, async () => {
		// The work still returns normally, but its result must not replace this state.
		await store.update('b', { status: 'failed', error: 'Cancelled by user' })
		return {}
	})
	await expect(cancelled).rejects.toThrow('Cancelled by user')
	expect(await store.get('b')).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
})

test('work that was cancelled while its caller prepared it never begins', async () => {
	await jobEngine.cancel('early')
	const work = vi.fn(async () => ({}))
	await expect(runSyncJob('publish', {}, { jobId: 'early' }, work)).rejects.toThrow('Cancelled by user')
	expect(work).not.toHaveBeenCalled()
	expect(await jobStore.get('early')).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
})
