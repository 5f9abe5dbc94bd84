import { type AiTask, type ModelCapability, modelsFor } from '#shared'
import { VENDOR_RECORDS } from '#vendors'
import { knownName, type TextKey } from '../../core/locale'
import type { ProviderEntry } from '../catalog'
import { chineseNamesOf } from './chineseNames'

/** People sign in at its web site, in the place of a key. */
export const usesWebAccount = ({ type }: { type: string }): boolean => type.endsWith('-web')

/** Vendors of plugins say whether they need one. Servers on the own computer often ask for no key. The catalog's own rows of the type "custom" are clouds, which do. */
export const worksWithoutKey = (provider: ProviderEntry): boolean =>
	provider.requiresKey === false ||
	provider.type === 'ollama' ||
	(provider.type === 'custom' && !provider.isSystem) ||
	usesWebAccount(provider)

/** The key is sent to the address, so a real one must be there first. "${…}" stands for what only the account knows. */
export const lacksAddress = ({ apiHost, hasKey, requiresKey }: ProviderEntry): boolean =>
	!hasKey && requiresKey === undefined && (apiHost === '' || apiHost.includes('${'))

/** It could be used, if only it had a model. */
export const lacksModels = (provider: ProviderEntry): boolean =>
	provider.enabled && (provider.hasKey || worksWithoutKey(provider)) && provider.models.length === 0

/** Why it can't be asked, though people have set it up. */
export const troubleOf = (provider: ProviderEntry): string | undefined =>
	provider.hasKey || worksWithoutKey(provider) ? provider.obstacle : undefined

const OWN_VENDORS = Object.keys(VENDOR_RECORDS)

/** What is in use, what is half set up, the vendors that the app speaks to, and the others. */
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

/** By its id, its name or its vendor. One in use goes before one of the catalog that has the same name. */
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
