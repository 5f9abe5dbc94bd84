import { isDeepStrictEqual } from 'node:util'
import { recordOf } from '#ai'
import type { ProviderModel } from '#shared'
import { notifyProvidersChanged } from '../../ipc/push'
import { fetchRemoteModels } from './remoteModels'
import { listProviders, resolveCredentials, upsertProvider } from './store'

/** Does the server have only what its owner has put there? Then its own list is the provider's. */
export const isFilledByOwner = (type: string): boolean => recordOf(type).list?.about !== undefined

/** Stores what the server lists, in place of what was known of it. */
export async function adoptModels(providerId: string): Promise<void> {
	const provider = (await listProviders()).find(({ id }) => id === providerId)
	if (!provider) return
	const listed = await fetchRemoteModels(await resolveCredentials(providerId))
	const known = new Map(provider.models.map((model) => [model.modelId, model]))
	const models = listed.map(({ id, name, caps }): ProviderModel => {
		return { enabled: true, ...known.get(id), modelId: id, name, caps }
	})
	// Windows that hear of a change ask for the routes again, which may lead here.
	if (isDeepStrictEqual(models, provider.models)) return
	await notifyProvidersChanged(upsertProvider({ id: providerId, type: provider.type, models }))
}
