import { Subject } from 'rxjs'
import type { JobRecord } from '#shared'
import { jobEngine } from '../jobEngine'
import { pendingChains } from './pendingChains'

/** Emits each job that `jobEngine` has ended, after the chains that wait for it have been told. */
export const settledJobs = new Subject<JobRecord>()

async function letOthersBegin(job: JobRecord): Promise<void> {
	await pendingChains.onJobSettled(job).catch((error) => console.error('[pending-chains]', error))
	settledJobs.next(job)
}

/** Loads the stored chains, and tells them of each job that `jobEngine` ends. Call this before `recoverJobs`. */
export async function followChains(): Promise<void> {
	jobEngine.onSettled((job) => void letOthersBegin(job))
	await pendingChains.recover()
}
