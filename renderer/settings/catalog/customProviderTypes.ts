import { VENDOR_RECORDS } from '#vendors'
import { knownName, type Locale, type TextKey, translateFor } from '../../core/locale'
import { catalogModelsOf } from './providerCatalog'
import type { ModelEntry } from './providerEntry'

/** Many services speak these: whoever adds one knows where it is and what it has. */
const SHARED_LANGUAGES: Readonly<Record<string, TextKey>> = {
	openai: 'provider.type.openai',
	anthropic: 'provider.type.anthropic',
	gemini: 'provider.type.gemini',
	ollama: 'provider.type.ollama',
	custom: 'provider.type.custom',
}

const ofOneVendor = Object.values(VENDOR_RECORDS).filter(({ type }) => !Object.hasOwn(SHARED_LANGUAGES, type))

/** What a provider of one's own can speak: the shared languages, those of single vendors, and what is left. */
export function customProviderTypes(locale: Locale): { value: string; label: string }[] {
	const shared = Object.entries(SHARED_LANGUAGES).map(([value, key]) => ({ value, label: translateFor(locale, key) }))
	const vendors = ofOneVendor.map(({ type }) => ({ value: type, label: knownName(type, locale) }))
	return [...shared.slice(0, -1), ...vendors, ...shared.slice(-1)]
}

/** Where a single vendor is found, and what it makes: nobody knows these by heart. */
export const customPresetOf = (type: string): { apiHost: string; models: ModelEntry[] } | undefined =>
	Object.hasOwn(SHARED_LANGUAGES, type)
		? undefined
		: { apiHost: VENDOR_RECORDS[type]?.host ?? '', models: catalogModelsOf(type) }
