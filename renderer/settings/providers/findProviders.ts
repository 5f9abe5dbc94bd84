import { type AiTask, type ModelCapability, modelsFor } from '#shared'
import { VENDOR_RECORDS } from '#vendors'
import { knownName, type TextKey } from '../../core/locale'
import type { ProviderEntry } from '../catalog'
import { chineseNamesOf } from './chineseNames'

/** Whether the user signs in at the provider's web site, instead of entering a key. */
export const usesWebAccount = ({ type }: { type: string }): boolean => type.endsWith('-web')

/**
 * Whether the provider can be used without a key. A `custom` provider that the user has added may be a server on the
 * same computer. Those of the catalog are cloud services, which need a key.
 */
export const worksWithoutKey = (provider: ProviderEntry): boolean =>
	provider.requiresKey === false ||
	provider.type === 'ollama' ||
	(provider.type === 'custom' && !provider.isSystem) ||
	usesWebAccount(provider)

/**
 * Whether the user must enter the address first, because the key will be sent there. `${…}` in an address stands for a
 * part that only the user's account tells.
 */
export const lacksAddress = ({ apiHost, hasKey, requiresKey }: ProviderEntry): boolean =>
	!hasKey && requiresKey === undefined && (apiHost === '' || apiHost.includes('${'))

/** Whether the provider is enabled and has the key that it needs, but has no models yet. */
export const lacksModels = (provider: ProviderEntry): boolean =>
	provider.enabled && (provider.hasKey || worksWithoutKey(provider)) && provider.models.length === 0

/** Why the provider can't be asked, although the user has set it up. */
export const troubleOf = (provider: ProviderEntry): string | undefined =>
	provider.hasKey || worksWithoutKey(provider) ? provider.obstacle : undefined

const OWN_VENDORS = Object.keys(VENDOR_RECORDS)

/**
 * The provider's rank in the list. Enabled providers with a key come first, then those that are enabled or have a key,
 * then the vendors that the app has adapters for, then all others.
 */
function placeOf({ id, enabled, hasKey }: ProviderEntry): number {
	if (enabled || hasKey) return enabled && hasKey ? 0 : 1
	const fame = OWN_VENDORS.indexOf(id)
	return 2 + (fame < 0 ? OWN_VENDORS.length : fame)
}

export const sortProviders = (providers: ProviderEntry[]): ProviderEntry[] =>
	providers.toSorted((a, b) => placeOf(a) - placeOf(b))

interface ProviderFilter {
	value: string
	labelKey: TextKey
	fits(provider: ProviderEntry): boolean
}

const hasModelFor = (task: AiTask, capability: ModelCapability) => (provider: ProviderEntry) =>
	modelsFor(provider, task, capability).length > 0

export const PROVIDER_FILTERS: readonly ProviderFilter[] = [
	{ value: 'configured', labelKey: 'provider.filter.configured', fits: ({ hasKey }) => hasKey },
	{ value: 'enabled', labelKey: 'provider.filter.enabled', fits: ({ enabled }) => enabled },
	{ value: 'with-image', labelKey: 'provider.filter.withImage', fits: hasModelFor('text-to-image', 'Image') },
	{ value: 'with-video', labelKey: 'provider.filter.withVideo', fits: hasModelFor('text-to-video', 'Video') },
	{ value: 'with-audio', labelKey: 'provider.filter.withAudio', fits: hasModelFor('text-to-speech', 'Audio') },
]

/**
 * Finds a provider by its id, name or vendor type. One that the user has set up comes before one that is only in the
 * catalog.
 */
export function findNamed(providers: ProviderEntry[], named: string): ProviderEntry | undefined {
	const findIn = (entries: ProviderEntry[]) =>
		(['id', 'name', 'type'] as const)
			.map((member) => entries.find((provider) => provider[member].toLowerCase() === named.toLowerCase()))
			.find((found) => found !== undefined)
	return findIn(providers.filter(({ enabled, hasKey }) => enabled || hasKey)) ?? findIn(providers)
}

/** The query is trimmed and in lower case. */
export function matchesProviderSearch({ id, name, apiHost, models }: ProviderEntry, query: string): boolean {
	const contains = (text = '') => text.toLowerCase().includes(query)
	return (
		[name, id, apiHost, knownName(name, 'zh-CN'), chineseNamesOf(name)].some(contains) ||
		models.some((model) => contains(model.id) || contains(model.name))
	)
}
