import { hasEnded, type JobRecord } from '#shared'

/** Lets `JobStore.update` pass only while this run goes on: what comes after a cancel or a retry changes nothing. */
export const duringAttemptOf =
	({ attempts }: Pick<JobRecord, 'attempts'>) =>
	(stored: JobRecord): boolean =>
		stored.attempts === attempts && !hasEnded(stored)
