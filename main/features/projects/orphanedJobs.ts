import { changeJsonList, readJsonList } from '../../core/jsonList'
import { orphanedJobsFile } from '../../core/paths'

const KEPT_MS = 30 * 86_400_000

interface Orphan {
	jobId: string
	since: number
}

const recent = (stored: unknown[]): Orphan[] =>
	(stored as Orphan[]).filter((orphan) => Date.now() - orphan?.since < KEPT_MS)

/**
 * The ids of jobs whose canvas or project was deleted or cleared in the last 30 days, before the result had arrived
 * there.
 */
export const orphanedJobs = async (): Promise<string[]> =>
	recent(await readJsonList(orphanedJobsFile)).map(({ jobId }) => jobId)

export const noteOrphans = (jobIds: string[]): Promise<void> =>
	changeJsonList(orphanedJobsFile, async (stored, write) => {
		const since = Date.now()
		if (jobIds.length > 0) await write([...recent(stored), ...jobIds.map((jobId) => ({ jobId, since }))])
	})
