import { modelsFor } from '#shared'
import type { ModelRef } from '../../nodes/models'
import { type ProviderEntry, providersForTask, type TaskCatalogEntry } from '../catalog'
import { worksWithoutKey } from '../providers/findProviders'

export interface RouteCandidate extends ModelRef {
	providerName: string
}

/** The models that can be picked for a task, of the enabled providers that don't lack a key. */
export function routeCandidates(providers: ProviderEntry[], { task, cap }: TaskCatalogEntry): RouteCandidate[] {
	return providersForTask(providers, task)
		.filter((provider) => provider.enabled && (provider.hasKey || worksWithoutKey(provider)))
		.flatMap((provider) =>
			modelsFor(provider, task, cap).map(({ id: modelId }) => {
				return { providerId: provider.id, providerName: provider.name, modelId }
			}),
		)
}
