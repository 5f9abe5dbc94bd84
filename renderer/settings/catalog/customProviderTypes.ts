import { VENDOR_RECORDS } from '#vendors'
import { type Locale, type TextKey, translateFor } from '../../core/locale'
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

/** What a provider of one's own can speak: the shared languages, then those of single vendors. */
export const customProviderTypes = (locale: Locale): { value: string; label: string }[] => [
	...Object.entries(SHARED_LANGUAGES).map(([value, label]) => ({ value, label: translateFor(locale, label) })),
	...Object.values(VENDOR_RECORDS)
		.filter(({ type }) => !Object.hasOwn(SHARED_LANGUAGES, type))
		.map(({ type, name, chineseName }) => ({ value: type, label: (locale === 'zh-CN' && chineseName) || name })),
]

/** Where a single vendor is found, and what it makes: nobody knows these by heart. */
export const customPresetOf = (type: string): { apiHost: string; models: ModelEntry[] } | undefined =>
	Object.hasOwn(SHARED_LANGUAGES, type)
		? undefined
		: { apiHost: VENDOR_RECORDS[type]?.host ?? '', models: catalogModelsOf(type) }
