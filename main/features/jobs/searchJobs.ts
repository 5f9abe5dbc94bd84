import type { JobListFilter } from '#shared'
import { askedThread } from '../../core/askedThread'
import { jobsDbFile } from '../../core/paths'
import { type JobStore, jobStore } from './jobStore'
import type { JobsQuestion } from './jobsThread'

const askThread = askedThread('jobs/jobsThread.js')

type Answers = { [Read in JobsQuestion['read']]: Awaited<ReturnType<JobStore[Read]>> }

/**
 * The store's own answers to what goes through all jobs, found in a thread: among 100,000 that takes long, and nothing
 * else may wait for it.
 */
export async function searchJobs<Read extends keyof Answers>(
	read: Read,
	filter?: JobListFilter,
): Promise<Answers[Read]> {
	const question: JobsQuestion = { path: jobsDbFile, read, filter }
	try {
		return await askThread<Answers[Read]>(question)
	} catch (error) {
		console.warn('[jobs] the jobs could not be read beside everything else:', error)
		// It mends a damaged database.
		return (await jobStore[read](filter)) as Answers[Read]
	}
}
