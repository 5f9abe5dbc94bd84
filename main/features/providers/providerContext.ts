/*
 * Turns an id or a vendor type into what an adapter needs: a stored provider is looked up first
 * and gets its session headers, while anything else is taken as a vendor type, whose key comes
 * from the plugin keys.
 */
import { hasVendor, MissingVendorError, type ProviderContext } from '#ai'
import { reason } from '#shared'
import { pluginVendorLacksKey, withPluginSettings } from './contributedVendors'
import { getPluginProviderKey } from './pluginKeys'
import { withSessionHeaders } from './sessions/sessionHeaders'
import { listProviders, MissingKeyError, resolveCredentials } from './store'

/** What the vendor's adapter needs, by the id of a stored provider or by a vendor type. */
export async function resolveProviderContext(idOrType: string): Promise<ProviderContext> {
	const isStored = (await listProviders()).some(({ id }) => id === idOrType)
	if (isStored) return withSessionHeaders(await resolveCredentials(idOrType))
	if (!hasVendor(idOrType)) throw new MissingVendorError(reason('providerGone', { provider: idOrType }))
	if (await pluginVendorLacksKey(idOrType)) throw new MissingKeyError(idOrType)
	// The empty key is for vendor types that do without one; the check above has stopped the
	// others.
	const apiKey = (await getPluginProviderKey(idOrType)) ?? ''
	return withPluginSettings({ providerId: idOrType, type: idOrType, apiKey })
}
