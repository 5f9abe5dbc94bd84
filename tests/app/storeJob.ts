import { join } from 'node:path'
import { JobStore } from '../../main/features/jobs/jobStore'
import type { JobRecord } from '../../packages/shared'

/** Adds a job to the queue, or to the records if the job has ended. The app must not be running. */
export async function storeJob(userData: string, job: Pick<JobRecord, 'id' | 'type'> & Partial<JobRecord>) {
	const fresh = { status: 'queued', progress: 0, input: {}, attempts: 0, createdAt: 1 } as const
	await new JobStore(join(userData, 'jobs.db')).create({ ...fresh, ...job })
}
