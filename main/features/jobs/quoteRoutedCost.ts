import { hasVendor } from '#ai'
import { type CostQuote, type JobRecord, jobPhase } from '#shared'
import { providerTypeOf } from '../providers/store'
import { quoteJobCost } from './costs'
import { filledText, type JobInput } from './jobInput'
import { remainingInput } from './madeSoFar'
import { findMakerNow } from './processors/jobProcessor'
import { JOB_PROCESSORS } from './processors/jobProcessors'

/** What a job would cost with the model that would make it now, even if the input names no model. */
export async function quoteRoutedCost(jobType: string, input: JobInput): Promise<CostQuote> {
	const maker = await findMakerNow(JOB_PROCESSORS.get(jobType), input)
	const quote = quoteJobCost(jobType, input, maker ?? { modelId: filledText(input.model) })
	return { ...quote, providerId: maker?.providerId }
}

/** What a retry of the job would cost. `undefined` if the vendor may still have the paid result. */
export const quoteRetry = async (job: JobRecord): Promise<CostQuote | undefined> =>
	(await mayBeFetched(job)) ? undefined : await quoteRoutedCost(job.type, remainingInput(job))

/** The result is neither lost, nor at a provider that the user has deleted. */
const mayBeFetched = async (job: JobRecord): Promise<boolean> =>
	jobPhase(job) === 'reclaimable' && job.firstSubmitAt !== 0 && hasVendor(await providerTypeOf(job.providerId ?? ''))
