import { type AsyncMediaAdapter, type MediaBytes, PassingError, type PollResult } from '#ai'
import { errorText, type JobRecord, reason } from '#shared'
import { assertMedia } from '../assets/assertMedia'
import type { StoredAsset } from '../assets/storeAsset'
import { estimateJobCost } from './costs'
import { planNextPoll, pollDelayMs } from './planNextPoll'
import type { JobProcessor } from './processors/jobProcessor'

export interface StepTools {
	/** Fires when the job is cancelled. */
	signal: AbortSignal
	now(): number
	storeAsset(bytes: Uint8Array, mimeType: string): Promise<StoredAsset>
	/** Writes before the vendor is asked; false when the job has been cancelled meanwhile. */
	write(patch: Partial<JobRecord>): Promise<boolean>
}

export interface StepOutcome {
	patch: Partial<JobRecord>
	/** Until the job's next step; none when it has ended. */
	delayMs?: number
	/** The next step comes as soon as this is fulfilled. */
	ended?: Promise<void>
	/** What made the vendor's task fail, if that is known. */
	cause?: unknown
}

export async function submitJob(job: JobRecord, processor: JobProcessor, tools: StepTools): Promise<StepOutcome> {
	const { signal, now } = tools
	const { backend, providerId, modelId } = await processor.resolve(job.input)
	let hasBegun = false
	const begin = async () => {
		const started = { status: 'active', startedAt: now(), providerId, modelId, progress: 5 } as const
		hasBegun ||= await tools.write({ ...started, vendorTaskId: undefined })
		// Nobody pays for what was cancelled before it was sent.
		if (!hasBegun || signal.aborted) throw new Error(`Job "${job.id}" was cancelled`)
	}
	if (!backend.waitsItsTurn) await begin()
	const request = await processor.buildReq(job.input)
	signal.throwIfAborted()
	const { vendorTaskId, ended } = await backend.submit(request, { signal, begin })
	// It may have failed before its turn came.
	if (!hasBegun) await begin()
	if (!vendorTaskId) throw new Error(reason('noTask', { provider: providerId }))
	return {
		patch: { vendorTaskId, firstSubmitAt: now(), pollCount: 0, consecutiveTransient: 0 },
		delayMs: pollDelayMs(0),
		ended,
	}
}

export async function pollJob(
	job: JobRecord & { vendorTaskId: string },
	processor: JobProcessor,
	tools: StepTools,
): Promise<StepOutcome> {
	const { signal, now, storeAsset } = tools
	const { providerId, modelId } = job
	const isRetried = job.status === 'queued'
	// The task's route may lead elsewhere by now, but only the vendor that took the job knows it.
	const vendor = await processor.resolve({ ...job.input, providerId, model: modelId }).catch((error) => {
		if (!isRetried) throw error
	})
	const answer = vendor && (await askFor(job.vendorTaskId, vendor.backend, signal))
	// Whoever tries again gets what was paid for; only when it is lost is it ordered anew.
	if (!answer || (isRetried && answer.task === 'lost')) return submitJob(job, processor, tools)

	const pollCount = (job.pollCount ?? 0) + 1
	const consecutiveTransient = answer.status === 'transient_error' ? (job.consecutiveTransient ?? 0) + 1 : 0
	const elapsedMs = now() - (job.firstSubmitAt ?? now())
	const decision = planNextPoll({ ...answer, pollCount, consecutiveTransient, elapsedMs })
	switch (decision.kind) {
		case 'complete': {
			const assets = await Promise.all(answer.files.map(({ bytes, mimeType }) => storeAsset(bytes, mimeType)))
			const costUsd = estimateJobCost(modelId, job.type, job.input)
			const result = { ...describeAssets(assets), modelId, providerId }
			return { patch: { status: 'completed', progress: 100, pollCount, costUsd, result } }
		}
		case 'fail': {
			const isVerdict = answer.status === 'failed' && !answer.task
			const ended = { status: 'failed', pollCount, error: decision.reason } as const
			return { patch: isVerdict ? { ...ended, ...WITHOUT_TASK } : ended, cause: answer.error }
		}
		case 'requeue': {
			const progress = Math.min(95, answer.progress ?? job.progress + 5)
			return { patch: { status: 'active', pollCount, consecutiveTransient, progress }, delayMs: decision.delayMs }
		}
	}
}

/** Marks a failed job whose vendor has nothing for it any more: another try is a new order. */
export const WITHOUT_TASK = { firstSubmitAt: undefined }

/** How far the task is; with its files when it is done, or why they can't be had. */
async function askFor(
	vendorTaskId: string,
	backend: AsyncMediaAdapter<unknown>,
	signal: AbortSignal,
): Promise<PollResult & { files: MediaBytes[] }> {
	const answer = await backend.poll(vendorTaskId, { signal })
	if (answer.status !== 'succeeded') return { ...answer, files: [] }
	try {
		const { more = [], ...first } = await backend.fetchResult(vendorTaskId, { signal })
		const files = [first, ...more]
		files.forEach(assertMedia)
		return { ...answer, files }
	} catch (error) {
		const message = errorText(error)
		if (error instanceof PassingError) return { status: 'transient_error', message, files: [] }
		return { status: 'failed', message, error, task: 'lost', files: [] }
	}
}

const describeAssets = (assets: StoredAsset[]) => ({
	fileIds: assets.map(({ fileId }) => fileId),
	assetUrls: assets.map(({ assetUrl }) => assetUrl),
	path: assets[0]?.path,
	assetUrl: assets[0]?.assetUrl,
	mimeType: assets[0]?.mimeType,
})
