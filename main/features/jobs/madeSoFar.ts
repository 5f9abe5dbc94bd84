import { definedOnly, type JobRecord, reason, sentenceOf, withDetail } from '#shared'
import { endWith, fetchedOf } from './convertFetched'
import type { Made } from './fetchMade'
import { filledText, type JobInput, numberOf, textsOf } from './jobInput'
import { roundUsd } from './jobStats'
import type { OrderLines } from './orderLines'
import { type StepOutcome, UNORDERED } from './stepTools'

/**
 * How many of the job's pictures are still to be ordered. A vendor that makes one picture a call may have taken some of
 * the calls, and refused the others because it was busy.
 */
const missingOf = ({ result }: JobRecord): number | undefined => numberOf(result?.missing)

/** The job's input, with `count` as the number of pictures that are still to be ordered. */
export function remainingInput(job: JobRecord): JobInput {
	const count = missingOf(job)
	return count === undefined ? job.input : { ...job.input, count }
}

/**
 * Adds the files that have arrived to the job's result. If the vendor has refused some because it was busy, the job is
 * queued again for these.
 */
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

/** The message of a completed job with fewer files than ordered, for example eight pictures instead of nine. */
function whyFewer({ input }: JobRecord, { fileIds }: JobInput, failure: unknown): string | undefined {
	const why = filledText(failure)
	return (
		why && sentenceOf(withDetail(reason('fewerMade', { made: textsOf(fileIds).length, all: Number(input.count) }), why))
	)
}

export interface MadeResult {
	fileIds: string[]
	assetUrls: string[]
	/** `path`, `assetUrl` and `mimeType` are those of the first file. */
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

/** Completes a failed or cancelled job with the files that have arrived, if there are any. */
export function keepMade(job: JobRecord, outcome: StepOutcome): StepOutcome {
	const fetched = fetchedOf(job)
	if (outcome.patch.status === 'failed' && fetched) return endWith(fetched)
	if (outcome.patch.status !== 'failed' || missingOf(job) === undefined) return outcome
	// Without the result, a retry orders all pictures.
	if (!job.result?.fileIds) return { ...outcome, patch: { ...outcome.patch, result: undefined } }
	const { missing: _missing, failure = outcome.patch.error, ...result } = job.result
	return { patch: { status: 'completed', progress: 100, error: whyFewer(job, result, failure), result } }
}
