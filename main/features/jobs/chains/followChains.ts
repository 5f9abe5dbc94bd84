import { Subject } from 'rxjs'
import type { JobRecord } from '#shared'
import { jobEngine } from '../jobEngine'
import { pendingChains } from './pendingChains'

/** Jobs that have ended, once what waited for them has begun, or never will. */
export const settledJobs = new Subject<JobRecord>()

async function letOthersBegin(job: JobRecord): Promise<void> {
	await pendingChains.onJobSettled(job).catch((error) => console.error('[pending-chains]', error))
	settledJobs.next(job)
}

/** Takes up the generations that wait for others, and lets each begin in time. Call it before unfinished jobs go on. */
export async function followChains(): Promise<void> {
	jobEngine.onSettled((job) => void letOthersBegin(job))
	await pendingChains.recover()
}
