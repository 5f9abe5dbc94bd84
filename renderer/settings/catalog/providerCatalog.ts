import { vendorTypeAt } from '#vendors'
import { FEATURED_PROVIDERS, PROVIDER_TYPES } from './featuredProviders'
import OPENAI_COMPATIBLE_PROVIDERS from './openAiCompatibleProviders.json'
import type { ProviderEntry } from './providerEntry'

type RowFacts = Pick<ProviderEntry, 'id' | 'name' | 'type' | 'apiHost' | 'color' | 'logo'>

/** A provider that needs no more than a key and to be switched on. */
export const catalogRow = (facts: RowFacts, extra?: Pick<ProviderEntry, 'anthropicApiHost'>): ProviderEntry => ({
	...facts,
	apiKey: '',
	models: [],
	enabled: false,
	isSystem: true,
	hasKey: false,
	isDefault: false,
	...extra,
})

// biome-ignore format: a list of colours
const TILE_COLORS = [
	'#2563eb', '#7c3aed', '#db2777', '#dc2626', '#ea580c', '#b45309', '#4d7c0f', '#15803d', '#0f766e',
	'#0e7490', '#0369a1', '#4338ca', '#6d28d9', '#a21caf', '#be123c', '#57534e', '#475569', '#3f3f46',
]

/** Every service that is offered without any set-up: chosen ones first, then the others by id. */
export const ProviderCatalog: readonly ProviderEntry[] = [
	...FEATURED_PROVIDERS.map(([id, name, logo, color, apiHost = '', anthropicApiHost]) =>
		catalogRow(
			{ id, name, type: PROVIDER_TYPES[id] ?? vendorTypeAt('openai', apiHost), apiHost, color, logo },
			anthropicApiHost === undefined ? undefined : { anthropicApiHost },
		),
	),
	...OPENAI_COMPATIBLE_PROVIDERS.map(([id = '', name = '', apiHost = ''], index) =>
		catalogRow({
			id,
			name,
			type: vendorTypeAt('openai', apiHost),
			apiHost,
			color: TILE_COLORS[index % TILE_COLORS.length]!,
			logo: firstTwoLetters(name),
		}),
	),
]

function firstTwoLetters(name: string): string {
	const letters = name.match(/[\p{L}\p{N}]/gu) ?? []
	return letters.slice(0, 2).join('').toUpperCase()
}
