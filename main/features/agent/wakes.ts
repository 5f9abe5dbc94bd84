import { type JobRecord, nodeDisplayName } from '#shared'
import { readBoardFile } from '../canvas/store'
import type { WakeScheduler } from './wakeScheduler'

/** What wakes each running session, and whose canvas it works on. */
const wakes = new Map<string, { canvasId: string; scheduler: WakeScheduler }>()

export function registerWakes(sessionId: string, canvasId: string, scheduler: WakeScheduler): void {
	wakes.set(sessionId, { canvasId, scheduler })
}

export function endWakes(sessionId: string): void {
	wakes.get(sessionId)?.scheduler.close()
	wakes.delete(sessionId)
}

export const wakeOf = (sessionId?: string): WakeScheduler | undefined =>
	sessionId === undefined ? undefined : wakes.get(sessionId)?.scheduler

/** Tells the agent that has started the job how it ended. */
export async function wakeForJob({
	id: jobId,
	origin,
	sessionId,
	nodeId,
	type,
	status,
	error,
}: JobRecord): Promise<void> {
	const canvasId = sessionId && wakes.get(sessionId)?.canvasId
	if (origin !== 'agent' || !canvasId) return
	const board = nodeId ? await readBoardFile(canvasId) : null
	const node = board?.nodes.find(({ id }) => id === nodeId)
	const nodeLabel = node && nodeDisplayName(node)
	wakeOf(sessionId)?.onSettled({ jobId, nodeId, nodeLabel, type, ok: status === 'completed', error })
}
