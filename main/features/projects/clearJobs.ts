import { wrapped } from '../../core/errors'
import { invokeProcedure } from '../../ipc/procedures'
import { jobStore } from '../jobs/jobStore'
import { findUntakenJobs } from './untakenJobs'

/** Clears the list of jobs. Returns how many jobs stay because their results are still needed. */
export const clearJobs = invokeProcedure(() =>
	wrapped(async () => {
		const untaken = await findUntakenJobs()
		await jobStore.clearAll(untaken)
		return { success: true, kept: untaken.length }
	}),
)
