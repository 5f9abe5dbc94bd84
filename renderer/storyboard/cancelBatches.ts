import { errorText, type JobRecord, unique } from '#shared'
import { showToast } from '../canvas/workspace/feedback'
import { ipcClient } from '../core/ipcClient'
import { translateStored } from '../core/locale'

/** The batches that still have queued jobs, which can be cancelled. */
export const queuedBatches = (jobs: readonly (Pick<JobRecord, 'status'> & { batch?: string })[]): string[] =>
	unique(jobs.map(({ batch, status }) => (status === 'queued' ? batch : undefined)))

/** Cancels the jobs of these batches that were not sent yet. A notice says how many others go on and cost money. */
export async function cancelBatches(batches: string[]): Promise<void> {
	try {
		const { underWay } = await ipcClient.jobs.takeBack.invoke({ batches })
		showToast(
			translateStored(underWay > 0 ? 'storyboard.takenBackButSome' : 'storyboard.takenBack', { count: underWay }),
		)
	} catch (error) {
		showToast(errorText(error), 'error')
	}
}
