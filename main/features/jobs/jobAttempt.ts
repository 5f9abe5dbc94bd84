import { hasEnded, type JobRecord } from '#shared'

/** A `mayChange` for `JobStore.update`. It refuses changes once this run of the job has ended or was retried. */
export const duringAttemptOf =
	({ attempts }: Pick<JobRecord, 'attempts'>) =>
	(stored: JobRecord): boolean =>
		stored.attempts === attempts && !hasEnded(stored)
