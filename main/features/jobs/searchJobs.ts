import type { JobListFilter } from '#shared'
import { askedThread } from '../../core/askedThread'
import { jobsDbFile } from '../../core/paths'
import { type JobStore, jobStore } from './jobStore'
import type { JobsQuestion } from './jobsThread'

const askThread = askedThread('jobs/jobsThread.js')

type Answers = { [Read in JobsQuestion['read']]: Awaited<ReturnType<JobStore[Read]>> }

/**
 * Gives the answer of the `JobStore` method that `read` names, but from a thread of its own, because searching 100,000
 * jobs would block the main process.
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
		// The store is asked instead, because it repairs a damaged database.
		return (await jobStore[read](filter)) as Answers[Read]
	}
}
