import { VENDOR_RECORDS } from '#vendors'
import { knownName, type Locale, type TextKey, translateFor } from '../../core/locale'
import { catalogModelsOf } from './providerCatalog'
import type { ModelEntry } from './providerEntry'

/** APIs that many services offer. The user enters where such a service is and which models it has. */
const SHARED_LANGUAGES: Readonly<Record<string, TextKey>> = {
	openai: 'provider.type.openai',
	anthropic: 'provider.type.anthropic',
	gemini: 'provider.type.gemini',
	ollama: 'provider.type.ollama',
	custom: 'provider.type.custom',
}

const ofOneVendor = Object.values(VENDOR_RECORDS).filter(({ type }) => !Object.hasOwn(SHARED_LANGUAGES, type))

/**
 * The vendor types for a provider that the user adds: the APIs of many services, then those of single vendors, then
 * `custom`.
 */
export function customProviderTypes(locale: Locale): { value: string; label: string }[] {
	const shared = Object.entries(SHARED_LANGUAGES).map(([value, key]) => ({ value, label: translateFor(locale, key) }))
	const vendors = ofOneVendor.map(({ type }) => ({ value: type, label: knownName(type, locale) }))
	return [...shared.slice(0, -1), ...vendors, ...shared.slice(-1)]
}

/**
 * The address and the models that a new provider gets if its API belongs to a single vendor. `undefined` for an API of
 * many services, each of which has its own.
 */
export const customPresetOf = (type: string): { apiHost: string; models: ModelEntry[] } | undefined =>
	Object.hasOwn(SHARED_LANGUAGES, type)
		? undefined
		: { apiHost: VENDOR_RECORDS[type]?.host ?? '', models: catalogModelsOf(type) }
