import { errorText, type JobRecord, unique } from '#shared'
import { showToast } from '../canvas/workspace/feedback'
import { ipcClient } from '../core/ipcClient'
import { translateStored } from '../core/locale'

/** Those of which nobody has been asked for all yet. */
export const queuedBatches = (jobs: readonly (Pick<JobRecord, 'status'> & { batch?: string })[]): string[] =>
	unique(jobs.map(({ batch, status }) => (status === 'queued' ? batch : undefined)))

/** Nothing more of these batches is ordered; says what will be paid for all the same. */
export async function takeBack(batches: string[]): Promise<void> {
	try {
		const { underWay } = await ipcClient.jobs.takeBack.invoke({ batches })
		showToast(
			translateStored(underWay > 0 ? 'storyboard.takenBackButSome' : 'storyboard.takenBack', { count: underWay }),
		)
	} catch (error) {
		showToast(errorText(error), 'error')
	}
}
