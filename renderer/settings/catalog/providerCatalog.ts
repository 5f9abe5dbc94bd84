import { RECORDS, recordOf, vendorTypeAt } from '#vendors'
import { FEATURED_PROVIDERS, SERVICE_TYPES } from './featuredProviders'
import OPENAI_COMPATIBLE_PROVIDERS from './openAiCompatibleProviders.json'
import type { ModelEntry, ProviderEntry } from './providerEntry'

type RowFacts = Pick<ProviderEntry, 'id' | 'name' | 'type' | 'apiHost' | 'color' | 'logo'>

/** The models that a provider starts with, in the order in which they are offered. */
export const catalogModelsOf = (providerId: string): ModelEntry[] =>
	recordOf(providerId).models.map(({ id, name, caps }) => ({ id, name, caps: [...caps], enabled: true }))

/** A provider as it is before the user has set it up. */
const catalogRow = (facts: RowFacts, anthropicApiHost?: string): ProviderEntry => ({
	...facts,
	apiKey: '',
	models: catalogModelsOf(facts.id),
	enabled: false,
	isSystem: true,
	hasKey: false,
	isDefault: false,
	...(anthropicApiHost !== undefined && { anthropicApiHost }),
})

function recordRow(id: string): ProviderEntry {
	const { name, type, tile, host = '', anthropicHost } = recordOf(id)
	return catalogRow({ id, name, type, apiHost: host, color: tile.color, logo: tile.letters }, anthropicHost)
}

/** Vendors that are missing in `FEATURED_PROVIDERS`. Those without an address of their own can't be offered. */
const otherVendors = Object.keys(RECORDS).filter((id) => RECORDS[id]?.host && !FEATURED_PROVIDERS.includes(id))

// biome-ignore format: a list of colours
const TILE_COLORS = [
	'#2563eb', '#7c3aed', '#db2777', '#dc2626', '#ea580c', '#b45309', '#4d7c0f', '#15803d', '#0f766e',
	'#0e7490', '#0369a1', '#4338ca', '#6d28d9', '#a21caf', '#be123c', '#57534e', '#475569', '#3f3f46',
]

/** The services that the app knows: `FEATURED_PROVIDERS`, then `otherVendors`, then `OPENAI_COMPATIBLE_PROVIDERS`. */
export const ProviderCatalog: readonly ProviderEntry[] = [
	...[...FEATURED_PROVIDERS, ...otherVendors].map((row) => {
		if (typeof row === 'string') return recordRow(row)
		const [id, name, logo, color, apiHost = '', anthropicApiHost] = row
		return catalogRow(
			{ id, name, type: SERVICE_TYPES[id] ?? vendorTypeAt('openai', apiHost), apiHost, color, logo },
			anthropicApiHost,
		)
	}),
	...OPENAI_COMPATIBLE_PROVIDERS.map(([id = '', name = '', apiHost = ''], index) => {
		const color = TILE_COLORS[index % TILE_COLORS.length]!
		return catalogRow({ id, name, type: vendorTypeAt('openai', apiHost), apiHost, color, logo: firstTwoLetters(name) })
	}),
]

function firstTwoLetters(name: string): string {
	const letters = name.match(/[\p{L}\p{N}]/gu) ?? []
	return letters.slice(0, 2).join('').toUpperCase()
}
