import { hasEnded, type JobRecord } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { onJobEvents } from '../../core/jobEvents'

export const JOB_POLL_DELAY_MS = 1200

/**
 * Reads a job at once, after each change, and from time to time, until it has ended. Nothing is read before `ordered`
 * is fulfilled. `onNews` gets null if there is no such job, and isn't called if reading fails. The returned function
 * stops the watch.
 */
export function watchJob(
	jobId: string,
	onNews: (job: JobRecord | null) => void,
	ordered: Promise<unknown> = Promise.resolve(),
): () => void {
	let timer: ReturnType<typeof setTimeout> | undefined
	let isAsking = true
	let hasChanged = false
	let isOver = false
	const stop = () => {
		isOver = true
		clearTimeout(timer)
		stopHearing()
	}
	const ask = async () => {
		clearTimeout(timer)
		isAsking = true
		hasChanged = false
		const job = await ipcClient.jobs.get.invoke(jobId).catch(() => undefined)
		isAsking = false
		if (isOver) return
		if (job && hasEnded(job)) stop()
		else timer = setTimeout(ask, hasChanged ? 0 : JOB_POLL_DELAY_MS)
		if (job !== undefined) onNews(job)
	}
	const stopHearing = onJobEvents((events) => {
		if (!events.has(jobId)) return
		// An answer that is already on its way may be older than this change, so the job is read again after it.
		hasChanged = true
		if (!isAsking) void ask()
	})
	ordered.then(ask, stop)
	return stop
}
