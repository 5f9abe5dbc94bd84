import { definedOnly, type JobRecord, reason, sentenceOf, withDetail } from '#shared'
import { endWith, fetchedOf } from './convertFetched'
import type { Made } from './fetchMade'
import { filledText, type JobInput, numberOf, textsOf } from './jobInput'
import { roundUsd } from './jobStats'
import type { OrderLines } from './orderLines'
import { type StepOutcome, UNORDERED } from './stepTools'

/** A vendor that makes one picture a call may take some of a job's orders, and have no room for the others yet. */
const missingOf = ({ result }: JobRecord): number | undefined => numberOf(result?.missing)

/** What is still to be asked for. */
export function remainingInput(job: JobRecord): JobInput {
	const count = missingOf(job)
	return count === undefined ? job.input : { ...job.input, count }
}

/** Notes what has come; the job goes back into the queue for the rest. */
export function addMade(job: JobRecord, made: Made, { lines }: { lines: OrderLines }): StepOutcome {
	const { pollCount, modelId, providerId } = job
	const hasSome = missingOf(job) !== undefined
	const spentUsd = hasSome ? job.costUsd : undefined
	const costUsd = made.costUsd === undefined ? spentUsd : roundUsd((spentUsd ?? 0) + made.costUsd)
	const { missing: _missing, failure = made.failure, ...earlier } = (hasSome && job.result) || {}
	const result = { ...describeAssets(made, earlier), modelId, providerId }
	if (!made.refused) {
		const error = whyFewer(job, result, failure)
		return { patch: { status: 'completed', progress: 100, pollCount, costUsd, result, error } }
	}
	const { count, refusal } = made.refused
	lines.refused(job, refusal)
	const waiting = { status: 'queued', error: refusal.message, ...UNORDERED } as const
	return { patch: { ...waiting, costUsd, result: definedOnly({ ...result, missing: count, failure }) }, delayMs: 0 }
}

/** Stands with the job though that has ended well: whoever has asked for nine pictures sees eight. */
function whyFewer({ input }: JobRecord, { fileIds }: JobInput, failure: unknown): string | undefined {
	const why = filledText(failure)
	return (
		why && sentenceOf(withDetail(reason('fewerMade', { made: textsOf(fileIds).length, all: Number(input.count) }), why))
	)
}

export interface MadeResult {
	fileIds: string[]
	assetUrls: string[]
	/** Of the first file, as the next two. */
	path: string
	assetUrl: string
	mimeType: string
}

function describeAssets({ assets }: Made, earlier?: Partial<MadeResult>): MadeResult {
	const { path, assetUrl, mimeType } = assets[0]!
	return {
		path,
		assetUrl,
		mimeType,
		...earlier,
		fileIds: [...textsOf(earlier?.fileIds), ...assets.map(({ fileId }) => fileId)],
		assetUrls: [...textsOf(earlier?.assetUrls), ...assets.map((asset) => asset.assetUrl)],
	}
}

/** What came counts, though the rest has failed. */
export function keepMade(job: JobRecord, outcome: StepOutcome): StepOutcome {
	const fetched = fetchedOf(job)
	if (outcome.patch.status === 'failed' && fetched) return endWith(fetched)
	if (outcome.patch.status !== 'failed' || missingOf(job) === undefined) return outcome
	const { missing: _missing, failure = outcome.patch.error, ...result } = job.result ?? {}
	return { patch: { status: 'completed', progress: 100, error: whyFewer(job, result, failure), result } }
}
