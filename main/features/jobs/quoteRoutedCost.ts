import { type CostQuote, TASK_BY_JOB_TYPE } from '#shared'
import { resolveRoute } from '../providers/routes'
import { quoteJobCost } from './costs'
import { type JobInput, textOf } from './jobInput'

/** Also for a request that names no model: its task's route will choose one. */
export async function quoteRoutedCost(type: keyof typeof TASK_BY_JOB_TYPE, input: JobInput): Promise<CostQuote> {
	const routedModel = async () => {
		const route = await resolveRoute(TASK_BY_JOB_TYPE[type](input)).catch(() => undefined)
		return route?.modelId
	}
	return quoteJobCost(type, { ...input, model: textOf(input.model) ?? (await routedModel()) })
}
