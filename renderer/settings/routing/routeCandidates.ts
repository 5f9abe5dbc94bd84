import type { ModelCapability } from '#shared'
import type { ModelRef } from '../../nodes/models'
import { canDo, type ModelEntry, type ProviderEntry, providersForTask, type TaskCatalogEntry } from '../catalog'
import { worksWithoutKey } from '../providers/findProviders'

export interface RouteCandidate extends ModelRef {
	providerName: string
}

/** Chat models that read pictures are listed as able to do "Image" too, but few of them make any. */
const mayOnlyRead = ({ caps = [] }: ModelEntry, cap: ModelCapability) => cap !== 'Text' && caps.includes('Text')

/** The models that can be picked for a task, of the providers that are ready to be asked. */
export function routeCandidates(providers: ProviderEntry[], { task, cap }: TaskCatalogEntry): RouteCandidate[] {
	return providersForTask(providers, task)
		.filter((provider) => provider.hasKey || (provider.enabled && worksWithoutKey(provider)))
		.flatMap(({ id, name, models }) =>
			models.filter((model) => canDo(model, cap)).map((model) => ({ providerId: id, providerName: name, model })),
		)
		.toSorted((a, b) => Number(mayOnlyRead(a.model, cap)) - Number(mayOnlyRead(b.model, cap)))
		.map(({ model, ...provider }) => ({ ...provider, modelId: model.id }))
}
