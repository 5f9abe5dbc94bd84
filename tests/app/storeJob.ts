import { join } from 'node:path'
import { JobStore } from '../../main/features/jobs/jobStore'
import type { JobRecord } from '../../packages/shared'

/** Leaves a job in the queue of an app that isn't running, or in its records. */
export async function storeJob(userData: string, job: Pick<JobRecord, 'id' | 'type'> & Partial<JobRecord>) {
	const fresh = { status: 'queued', progress: 0, input: {}, attempts: 0, createdAt: 1 } as const
	await new JobStore(join(userData, 'jobs.db')).create({ ...fresh, ...job })
}
