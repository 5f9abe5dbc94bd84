import { hasEnded, type JobRecord } from '#shared'
import { isViewMoving } from '../../canvas/view/drawnView'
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
		else timer = hasChanged ? setTimeout(ask) : setTimeout(askAtRest, JOB_POLL_DELAY_MS)
		if (job !== undefined) onNews(job)
	}
	/** Waits while the board moves, which would stutter if dozens of jobs were read at once. Changes are still heard of. */
	const askAtRest = () => {
		if (isViewMoving()) timer = setTimeout(askAtRest, JOB_POLL_DELAY_MS)
		else void ask()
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
