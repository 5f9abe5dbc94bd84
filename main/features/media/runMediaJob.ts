import * as z from 'zod'
import type { JobType } from '#shared'
import { runSyncJob } from '../jobs/syncJob'
import type { MediaResult } from './makeMedia'

/** Whose job it is. */
export const MEDIA_JOB_FIELDS = {
	/** Made by the node that starts the job, so that it can find the result whatever happens meanwhile. */
	jobId: z.uuid().optional(),
	nodeId: z.string().optional(),
}

/** The progress of a job that has just begun. */
const BEGUN = 10

/** Runs work that the page waits for as a job; cancelled, it ends at once. */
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
			// The last steps begin at the front again, and take no time.
			if (progress <= told) return
			told = progress
			void report({ progress })
		})
	})
	return { jobId, ...result }
}
