import { type KnownRunners, MEDIA_TASKS } from '#ai'
import { listProviderContributions } from './contributedVendors'
import { resolveRoute } from './routes'
import { listProviders } from './store'

/** The providers, and the provider and model that serve each of `MEDIA_TASKS`. Agents' orders are built from these. */
export async function readRunners(): Promise<KnownRunners> {
	const [stored, contributed, routes] = await Promise.all([
		listProviders(),
		listProviderContributions(),
		Promise.all(MEDIA_TASKS.map(async (task) => [task, await resolveRoute(task).catch(() => undefined)])),
	])
	// A plugin's vendor may have no stored provider, so it is listed as a provider with its type as id.
	const ofPlugins = contributed.map(({ type }) => ({ id: type, type, enabled: true, models: [] }))
	return { providers: [...stored, ...ofPlugins], routes: Object.fromEntries(routes) }
}
