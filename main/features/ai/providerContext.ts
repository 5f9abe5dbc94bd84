import { hasVendor, type ProviderContext } from '#ai'
import { getPluginProviderKey } from '../providers/pluginKeys'
import { withSessionHeaders } from '../providers/sessions/sessionHeaders'
import { listProviders, resolveCredentials } from '../providers/store'

/** What the vendor's adapter needs, by the id of a stored provider or by a vendor type. */
export async function resolveProviderContext(idOrType: string): Promise<ProviderContext> {
	const isStored = (await listProviders()).some(({ id }) => id === idOrType)
	if (isStored || !hasVendor(idOrType)) return withSessionHeaders(await resolveCredentials(idOrType))
	return { providerId: idOrType, type: idOrType, apiKey: (await getPluginProviderKey(idOrType)) ?? '' }
}
