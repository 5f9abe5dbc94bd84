import { Failure, type JobType, reason, takeOutPending } from '#shared'
import type { JobInput } from '../jobInput'
import type { JobStore } from '../jobStore'
import { fillSlots, jobAssetUrl } from './chainInput'

type Jobs = Pick<JobStore, 'get' | 'list'>

/**
 * The input of a job whose sources had failed, with the files that their nodes have made since. Throws if one is still
 * missing.
 */
export async function withFilesMadeSince(jobType: string, asked: JobInput, jobs: Jobs): Promise<JobInput> {
	const { input, slots } = takeOutPending(asked)
	if (slots.length === 0) return asked
	const filled = await Promise.all(
		slots.map(async ({ waitJobId, ...slot }) => {
			const url = await findFileOf(waitJobId, jobs)
			if (!url) throw new Failure(reason('sourceNotMade'))
			return { ...slot, url }
		}),
	)
	return fillSlots(jobType, input, filled)
}

/** The file of this job, or of the newest one that its node has ordered since. */
async function findFileOf(jobId: string, jobs: Jobs): Promise<string | undefined> {
	const source = await jobs.get(jobId)
	if (!source?.nodeId) return source && jobAssetUrl(source)
	const { nodeId, type, createdAt: timeFrom } = source
	const made = await jobs.list({ nodeId, type: type as JobType, status: 'completed', timeFrom, limit: 1 })
	return made.rows[0] && jobAssetUrl(made.rows[0])
}
