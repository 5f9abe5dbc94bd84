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

/** Runs work that the page waits for as a job; cancelled, it ends at once. */
export async function runMediaJob<Request extends { jobId?: string; nodeId?: string }, Result extends MediaResult>(
	type: JobType,
	request: Request,
	work: (request: Request, signal: AbortSignal) => Promise<Result>,
): Promise<Result & { jobId: string }> {
	const { jobId: askedId, ...input } = request
	const options = { jobId: askedId, nodeId: request.nodeId }
	const { jobId, result } = await runSyncJob(type, input, options, (_report, signal) => work(request, signal))
	return { jobId, ...result }
}
