import { type KnownRunners, MEDIA_TASKS } from '#ai'
import { listProviderContributions } from './contributedVendors'
import { resolveRoute } from './routes'
import { listProviders } from './store'

/** Who makes pictures and films, as pages know it too. */
export async function readRunners(): Promise<KnownRunners> {
	const [stored, contributed, routes] = await Promise.all([
		listProviders(),
		listProviderContributions(),
		Promise.all(MEDIA_TASKS.map(async (task) => [task, await resolveRoute(task).catch(() => undefined)])),
	])
	// A vendor that a plugin has brought stands for a provider.
	const ofPlugins = contributed.map(({ type }) => ({ id: type, type, enabled: true, models: [] }))
	return { providers: [...stored, ...ofPlugins], routes: Object.fromEntries(routes) }
}
