import type { AiTask, ModelCapability } from '#shared'

/** A provider as the settings show it: the catalog, what is stored and what plugins add, in one form. */
export interface ProviderEntry {
	id: string
	name: string
	/** The vendor type: which API it speaks. */
	type: string
	/** What its vendor can be asked for, as far as that is known. */
	tasks?: AiTask[]
	/** Only set if a plugin adds the provider. */
	pluginId?: string
	/** Empty, because stored keys never reach pages. Only a change that is being saved has a key. */
	apiKey: string
	apiHost: string
	/** The address at which the provider also speaks Anthropic's API. */
	anthropicApiHost?: string
	apiVersion?: string
	extraHeaders?: Record<string, string>
	models: ModelEntry[]
	enabled: boolean
	/** The provider is in the catalog. */
	isSystem: boolean
	/** Two letters, for providers without a picture. */
	logo: string
	color: string
	hasKey: boolean
	/** Why the provider can't be asked now. */
	obstacle?: string
	isDefault: boolean
	keyLabel?: string
	requiresKey?: boolean
}

export interface ModelEntry {
	id: string
	name?: string
	caps?: ModelCapability[]
	/** Absent counts as enabled. */
	enabled?: boolean
	isWholeVendor?: true
	maxOutputTokens?: number
	maxRefImages?: number
	maxRefVideos?: number
	maxRefAudios?: number
}
