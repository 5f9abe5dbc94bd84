import type { CostQuote, TASK_BY_JOB_TYPE } from '#shared'
import { quoteJobCost } from './costs'
import { filledText, type JobInput } from './jobInput'
import { findMakerNow } from './processors/jobProcessor'
import { JOB_PROCESSORS } from './processors/jobProcessors'

/** What a job would cost with the model that would make it now, even if the input names no model. */
export async function quoteRoutedCost(jobType: keyof typeof TASK_BY_JOB_TYPE, input: JobInput): Promise<CostQuote> {
	const maker = await findMakerNow(JOB_PROCESSORS.get(jobType), input)
	return quoteJobCost(jobType, input, maker ?? { modelId: filledText(input.model) })
}
