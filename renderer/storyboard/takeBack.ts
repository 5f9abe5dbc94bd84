import { errorText } from '#shared'
import { showToast } from '../canvas/workspace/feedback'
import { ipcClient } from '../core/ipcClient'
import { translateStored } from '../core/locale'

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
