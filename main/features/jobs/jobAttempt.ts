import type { JobRecord } from '#shared'

export const isSettled = ({ status }: JobRecord): boolean => status === 'completed' || status === 'failed'

/** Lets `JobStore.update` pass only while this run goes on: what comes after a cancel or a retry changes nothing. */
export const duringAttemptOf =
	({ attempts }: Pick<JobRecord, 'attempts'>) =>
	(stored: JobRecord): boolean =>
		stored.attempts === attempts && !isSettled(stored)
