import { type JobRecord, wasCancelled } from '#shared'
import type { WakeScheduler } from './wakeScheduler'

/** The scheduler of each running session, by session id. */
const wakes = new Map<string, WakeScheduler>()

export function registerWakes(sessionId: string, scheduler: WakeScheduler): void {
	wakes.set(sessionId, scheduler)
}

export function endWakes(sessionId: string): void {
	wakes.get(sessionId)?.close()
	wakes.delete(sessionId)
}

export const wakeOf = (sessionId?: string): WakeScheduler | undefined =>
	sessionId === undefined ? undefined : wakes.get(sessionId)

/** Tells the agent that has started the job how it ended. */
export function wakeForJob(job: JobRecord): void {
	const { id: jobId, origin, sessionId, nodeId, type, status, error } = job
	const wake = origin === 'agent' ? wakeOf(sessionId) : undefined
	if (wasCancelled(job)) wake?.options.onUserRefusal()
	wake?.onSettled({ jobId, nodeId, type, ok: status === 'completed', error })
}
