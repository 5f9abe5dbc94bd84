import { recordOf } from '#ai'
import { broadcast } from '../../ipc/push'
import { fetchRemoteModels } from './remoteModels'
import { changeModels, resolveCredentials } from './store'

/** Does the server only have models that its owner has installed? The provider's models are then read from there. */
export const isFilledByOwner = (type: string): boolean => recordOf(type).list?.about !== undefined

/**
 * Replaces the provider's models by those that the server lists. A model that was there before keeps its limits, and
 * stays disabled if the user has disabled it.
 */
export async function adoptModels(providerId: string): Promise<void> {
	const listed = await fetchRemoteModels(await resolveCredentials(providerId))
	const hasChanged = await changeModels(providerId, (models) => {
		const known = new Map(models.map((model) => [model.modelId, model]))
		return listed.map(({ id, name, caps }) => ({ enabled: true, ...known.get(id), modelId: id, name, caps }))
	})
	// Sent only after a real change, because windows then ask for the routes, which may call `adoptModels` again.
	if (hasChanged) broadcast('providers:changed')
}
