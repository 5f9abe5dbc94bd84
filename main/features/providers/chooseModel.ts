import type { AiTask, ModelRef } from '#shared'
import { currentNames } from './currentNames'
import { resolveRoute } from './routes'

/**
 * Who does a task for somebody who may have chosen a provider or a model: each replaces that of the route. A model that
 * is gone gives way to its successor, or without one to whoever does the task.
 */
export async function chooseModel(task: AiTask, { providerId, modelId }: Partial<ModelRef>): Promise<ModelRef> {
	const route = providerId && modelId ? { providerId, modelId } : await resolveRoute(task)
	const wanted = { providerId: providerId || route.providerId, modelId: modelId || route.modelId }
	const name = (await currentNames())(wanted)
	return name ? { ...wanted, modelId: name } : await resolveRoute(task)
}
