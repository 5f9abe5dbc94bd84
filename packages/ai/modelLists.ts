import type { ModelCapability } from '#shared'

/** How to ask a vendor for its models. */
export interface ModelList {
	/** Tried in this order; the next one only after a 404. */
	urls(host: string, apiKey: string): string[]
	headers(apiKey: string): Record<string, string>
	/** The member of the reply that holds the models. */
	member: 'data' | 'models'
	read(model: Record<string, unknown>): ListedModel
	/** How to ask what each model can do. Ollama needs this, because the names of installed models don't tell it. */
	about?: {
		url(host: string): string
		/** What the model can do. Empty if the app has no use for the model. */
		capsIn(answer: Record<string, unknown>): ModelCapability[]
	}
}

export interface ListedModel {
	id: unknown
	name?: unknown
	/** The model is switched off, or will be soon. */
	isLeaving?: boolean
}

/** Users enter addresses with and without "/v1", so both are tried, beginning with the one that has a version. */
function versionedUrls(host: string): string[] {
	if (!/\/v\d+$/.test(host)) return [`${host}/v1/models`, `${host}/models`]
	return [...new Set([`${host}/models`, `${host.replace(/\/v1$/, '')}/models`])]
}

const json = { 'Content-Type': 'application/json' }

const DAY_MS = 86_400_000

/** Models in a vendor's list that end within this time are left out. */
const LAST_DAYS = 60

const endsSoon = (day: unknown): boolean => typeof day === 'string' && Date.parse(day) < Date.now() + LAST_DAYS * DAY_MS

export const openAiList: ModelList = {
	urls: versionedUrls,
	headers: (apiKey) => ({ Authorization: `Bearer ${apiKey}`, ...json }),
	member: 'data',
	read: ({ id, shutdown_date }) => ({ id, isLeaving: endsSoon(shutdown_date) }),
}

export const anthropicList: ModelList = {
	urls: versionedUrls,
	headers: (apiKey) => ({ 'x-api-key': apiKey, 'anthropic-version': '2023-06-01', ...json }),
	member: 'data',
	read: ({ id, display_name, lifecycle = 'active' }) => ({ id, name: display_name, isLeaving: lifecycle !== 'active' }),
}

export const geminiList: ModelList = {
	urls: (host, apiKey) => {
		const hosts = new Set([host, host.replace(/\/v1beta$/, '')])
		return [...hosts].map((host) => `${host}/v1beta/models?pageSize=1000&key=${encodeURIComponent(apiKey)}`)
	},
	headers: () => json,
	member: 'models',
	read: ({ name, displayName }) => ({ id: String(name).replace(/^models\//, ''), name: displayName }),
}

export const ollamaList: ModelList = {
	urls: (host) => [`${host}/api/tags`],
	headers: () => json,
	member: 'models',
	read: ({ name }) => ({ id: name }),
	about: {
		url: (host) => `${host}/api/show`,
		// Older servers don't send `capabilities`.
		capsIn: ({ capabilities = ['completion'] }) => {
			const can = (name: string) => Array.isArray(capabilities) && capabilities.includes(name)
			if (!can('completion')) return []
			return can('vision') ? ['Text', 'Image'] : ['Text']
		},
	},
}
