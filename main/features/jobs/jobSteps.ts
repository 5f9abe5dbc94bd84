import type { MediaResult } from '#ai'
import { type JobRecord, reason } from '#shared'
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
	const isWanted = await tools.write({ status: 'active', startedAt: now(), providerId, modelId, progress: 5 })
	const request = isWanted ? await processor.buildReq(job.input) : undefined
	// Nobody pays for what was cancelled before it was sent.
	if (!isWanted || signal.aborted) throw new Error(`Job "${job.id}" was cancelled`)
	const { vendorTaskId, ended } = await backend.submit(request, { signal })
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
	{ signal, now, storeAsset }: StepTools,
): Promise<StepOutcome> {
	const { vendorTaskId, providerId, modelId } = job
	// The task's route may lead elsewhere by now, but only the vendor that took the job knows it.
	const { backend } = await processor.resolve({ ...job.input, providerId, model: modelId })
	const answer = await backend.poll(vendorTaskId, { signal })
	const pollCount = (job.pollCount ?? 0) + 1
	const consecutiveTransient = answer.status === 'transient_error' ? (job.consecutiveTransient ?? 0) + 1 : 0
	const elapsedMs = now() - (job.firstSubmitAt ?? now())
	const decision = planNextPoll({ ...answer, pollCount, consecutiveTransient, elapsedMs })
	switch (decision.kind) {
		case 'complete': {
			const assets = await storeAll(await backend.fetchResult(vendorTaskId, { signal }), storeAsset)
			const costUsd = estimateJobCost(modelId, job.type, job.input)
			const result = { ...describeAssets(assets), modelId, providerId }
			return { patch: { status: 'completed', progress: 100, pollCount, costUsd, result } }
		}
		case 'fail':
			return { patch: { status: 'failed', pollCount, error: decision.reason }, cause: answer.error }
		case 'requeue': {
			const progress = Math.min(95, answer.progress ?? job.progress + 5)
			return { patch: { pollCount, consecutiveTransient, progress }, delayMs: decision.delayMs }
		}
	}
}

const storeAll = ({ more = [], ...first }: MediaResult, storeAsset: StepTools['storeAsset']): Promise<StoredAsset[]> =>
	Promise.all([first, ...more].map(({ bytes, mimeType }) => storeAsset(bytes, mimeType)))

const describeAssets = (assets: StoredAsset[]) => ({
	fileIds: assets.map(({ fileId }) => fileId),
	assetUrls: assets.map(({ assetUrl }) => assetUrl),
	path: assets[0]?.path,
	assetUrl: assets[0]?.assetUrl,
	mimeType: assets[0]?.mimeType,
})
