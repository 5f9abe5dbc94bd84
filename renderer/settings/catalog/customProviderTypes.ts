/** What a provider of one's own can speak, with the dictionary keys of the names. */
export const CUSTOM_PROVIDER_TYPES = [
	{ value: 'openai', labelKey: 'provider.type.openai' },
	{ value: 'anthropic', labelKey: 'provider.type.anthropic' },
	{ value: 'gemini', labelKey: 'provider.type.gemini' },
	{ value: 'ollama', labelKey: 'provider.type.ollama' },
	{ value: 'minimax', labelKey: 'provider.type.minimax' },
	{ value: 'doubao', labelKey: 'provider.type.doubao' },
	{ value: 'agnes', labelKey: 'provider.type.agnes' },
	{ value: 'fal', labelKey: 'provider.type.fal' },
	{ value: 'custom', labelKey: 'provider.type.custom' },
] as const
