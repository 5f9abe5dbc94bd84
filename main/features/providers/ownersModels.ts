import { recordOf } from '#ai'
import { broadcast } from '../../ipc/push'
import { fetchRemoteModels } from './remoteModels'
import { changeModels, resolveCredentials } from './store'

/** Does the server have only what its owner has put there? Then its own list is the provider's. */
export const isFilledByOwner = (type: string): boolean => recordOf(type).list?.about !== undefined

/** Stores what the server lists, in place of what was known of it. */
export async function adoptModels(providerId: string): Promise<void> {
	const listed = await fetchRemoteModels(await resolveCredentials(providerId))
	const hasChanged = await changeModels(providerId, (models) => {
		const known = new Map(models.map((model) => [model.modelId, model]))
		return listed.map(({ id, name, caps }) => ({ enabled: true, ...known.get(id), modelId: id, name, caps }))
	})
	// Windows that hear of a change ask for the routes again, which may lead here.
	if (hasChanged) broadcast('providers:changed')
}
