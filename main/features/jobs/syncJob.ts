import { errorText, type JobRecord, newUuid } from '#shared'
import { estimateJobCost } from './costs'
import { duringAttemptOf } from './jobAttempt'
import { type JobInput, textOf } from './jobInput'
import { type JobStore, jobStore } from './jobStore'
import { untilWritten } from './untilWritten'

export interface SyncJobOptions {
	/** For who must know it before the work starts; a known one is refused. */
	jobId?: string
	nodeId?: string
	now?: () => number
	/** The shortest time between two written reports; every one is written without it. */
	minResultWriteMs?: number
	store?: Pick<JobStore, 'create' | 'update'>
}

/** Tells how far the work is, and what it has so far. */
export type SyncJobReport = (patch: Partial<JobRecord>) => Promise<void>

/** Runs work that its caller waits for, listed among the jobs as any other. */
export async function runSyncJob<Result extends { [Field in keyof Result]: unknown }>(
	type: string,
	input: JobInput,
	options: SyncJobOptions,
	work: (report: SyncJobReport) => Promise<Result>,
): Promise<{ jobId: string; result: Result }> {
	const { jobId = newUuid(), nodeId, now = Date.now, minResultWriteMs = 0, store = jobStore } = options
	const startedAt = now()
	const job = await store.create({
		id: jobId,
		type,
		status: 'active',
		progress: 10,
		input,
		nodeId: nodeId || undefined,
		attempts: 0,
		createdAt: startedAt,
		startedAt,
	})
	// Whoever cancelled the job meanwhile, or started it anew, sees that and not this run's outcome.
	const write = (patch: Partial<JobRecord>) => untilWritten(() => store.update(jobId, patch, duringAttemptOf(job)))
	let lastReportAt = startedAt
	const report: SyncJobReport = async (patch) => {
		if (now() - lastReportAt < minResultWriteMs) return
		lastReportAt = now()
		await write(patch)
	}
	const result = await work(report).catch(async (error) => {
		await write({ status: 'failed', error: errorText(error), finishedAt: now() })
		throw error
	})
	const costUsd = estimateJobCost(textOf(input.modelId) ?? textOf(input.model), type, input)
	await write({ status: 'completed', progress: 100, result: { ...result }, finishedAt: now(), costUsd })
	return { jobId, result }
}
