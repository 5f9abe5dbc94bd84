/*
 * Lists the vendors offered during onboarding, each with suggested models and capabilities.
 * `preset` takes the models and capabilities as given and reads name and address from the vendor's
 * row in `ProviderCatalog`, which must therefore be complete before the list is built at load.
 */
import type { ModelCapability } from '#shared'
import { storedLocaleText, type TextKey } from '../../core/locale'
import { ProviderCatalog } from './providerCatalog'

export interface VendorPreset {
	type: string
	name: string
	host: string
	models: string[]
	caps: ModelCapability[]
}

/** The vendor's catalog row has the vendor type as its id. */
function preset(type: string, models: string[], caps: ModelCapability[], name?: TextKey): VendorPreset {
	// Without a matching row, the host is empty and the name falls back to `type`, unless a text
	// key is given.
	const row = ProviderCatalog.find(({ id }) => id === type)
	return {
		type,
		// A getter, so that a name given by text key is looked up at each read, not fixed at load.
		get name() {
			return name ? storedLocaleText(name) : (row?.name ?? type)
		},
		host: row?.apiHost ?? '',
		models,
		caps,
	}
}

/** The vendors that a newcomer is most likely to have a key of. */
export const ONBOARDING_PROVIDER_PRESETS: VendorPreset[] = [
	preset('gemini', ['gemini-3.8-flash', 'gemini-2.5-flash-image', 'gemini-2.5-flash'], ['Image', 'Text']),
	preset('minimax', ['MiniMax-Hailuo-02', 'speech-02-hd', 'music-2.6'], ['Video', 'Audio', 'Music']),
	preset('openai', ['gpt-image-1.5', 'gpt-image-1', 'dall-e-3', 'gpt-6-luna', 'gpt-4.1-mini'], ['Image', 'Text']),
	preset('anthropic', ['claude-sonnet-5-5', 'claude-opus-5-5', 'claude-haiku-5-5', 'claude-sonnet-4-5'], ['Text']),
	preset('ollama', ['llama3.1', 'qwen2.5'], ['Text'], 'provider.vendor.ollama'),
	preset('doubao', ['doubao-seedance-1.0-pro'], ['Video'], 'provider.vendor.doubao'),
	preset('fal', ['fal-ai/flux/dev', 'fal-ai/kling-video'], ['Image', 'Video', '3D']),
]
