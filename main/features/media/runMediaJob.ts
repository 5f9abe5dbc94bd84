import * as z from 'zod'
import type { JobType } from '#shared'
import { runSyncJob } from '../jobs/syncJob'
import type { MediaResult } from './makeMedia'

/** The fields that connect the job with the node that has started it. */
export const MEDIA_JOB_FIELDS = {
	/**
	 * Made by the node that starts the job. The node stores this id, so it finds the result even if its canvas was closed
	 * meanwhile.
	 */
	jobId: z.uuid().optional(),
	nodeId: z.string().optional(),
}

/** The progress of a job that has just begun. */
const BEGUN = 10

/**
 * Runs work as a job, and returns its result to the page that waits. If the job is cancelled, the `signal` of `work`
 * fires.
 */
export async function runMediaJob<Request extends { jobId?: string; nodeId?: string }, Result extends MediaResult>(
	type: JobType,
	request: Request,
	work: (request: Request, signal: AbortSignal, onProgress: (share: number) => void) => Promise<Result>,
): Promise<Result & { jobId: string }> {
	const { jobId: askedId, ...input } = request
	const options = { jobId: askedId, nodeId: request.nodeId }
	const { jobId, result } = await runSyncJob(type, input, options, (report, signal) => {
		let told = BEGUN
		return work(request, signal, (share) => {
			const progress = Math.min(Math.round(BEGUN + (100 - BEGUN) * share), 99)
			// The last steps report progress from the start again, but take little time, so their reports are ignored.
			if (progress <= told) return
			told = progress
			void report({ progress })
		})
	})
	return { jobId, ...result }
}
