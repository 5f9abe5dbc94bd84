import type { JobRecord } from '#shared'
import { ipcClient } from '../../core/ipcClient'

export const JOB_POLL_DELAY_MS = 1200

export const hasEnded = (job: Pick<JobRecord, 'status'>): boolean =>
	job.status === 'completed' || job.status === 'failed'

/**
 * Asks for a job at once and then again and again until it has ended. Null means that there is no such job; a question
 * that failed is no news. The returned function stops the watch.
 */
export function watchJob(jobId: string, onNews: (job: JobRecord | null) => void): () => void {
	let isStopped = false
	let timer: ReturnType<typeof setTimeout> | undefined
	const ask = async () => {
		const job = await ipcClient.jobs.get.invoke(jobId).catch(() => undefined)
		if (isStopped) return
		if (!job || !hasEnded(job)) timer = setTimeout(ask, JOB_POLL_DELAY_MS)
		if (job !== undefined) onNews(job)
	}
	void ask()
	return () => {
		isStopped = true
		clearTimeout(timer)
	}
}
