import type { CostQuote, TASK_BY_JOB_TYPE } from '#shared'
import { providerTypeOf } from '../providers/store'
import { quoteJobCost } from './costs'
import { type JobInput, textOf } from './jobInput'
import { JOB_PROCESSORS } from './processors/jobProcessors'

/** Of the model that would be asked, also for a request that names none. */
export async function quoteRoutedCost(jobType: keyof typeof TASK_BY_JOB_TYPE, input: JobInput): Promise<CostQuote> {
	const server = await JOB_PROCESSORS.get(jobType)
		?.resolve(input, [])
		.catch(() => undefined)
	const type = server && (await providerTypeOf(server.providerId))
	return quoteJobCost(jobType, input, { type, modelId: server?.modelId ?? textOf(input.model) })
}
