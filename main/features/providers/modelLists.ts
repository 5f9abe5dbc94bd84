import { DEFAULT_API_HOSTS, type ProviderContext, trimmedBase } from '#ai'
import { reason } from '#shared'

/** How a vendor tells its models. */
export interface ModelList {
	defaultHost?: string
	/** Tried in this order; the next one only after a 404. */
	urls(host: string, apiKey: string): string[]
	headers(apiKey: string): Record<string, string>
	/** The member of the reply that holds the models. */
	member: 'data' | 'models'
	read(model: Record<string, unknown>): { id: unknown; name?: unknown }
}

/** Hosts are given with and without "/v1". */
function versionedUrls(host: string): string[] {
	const bare = host.replace(/\/v1$/, '')
	return [...new Set([`${host}/v1/models`, `${bare}/v1/models`, `${host}/models`, `${bare}/models`])]
}

const json = { 'Content-Type': 'application/json' }

const openAiStyle = (defaultHost?: string): ModelList => ({
	defaultHost,
	urls: versionedUrls,
	headers: (apiKey) => ({ Authorization: `Bearer ${apiKey}`, ...json }),
	member: 'data',
	read: ({ id }) => ({ id }),
})

const MODEL_LISTS: Partial<Record<string, ModelList>> = {
	openai: openAiStyle(DEFAULT_API_HOSTS.openai),
	minimax: openAiStyle(DEFAULT_API_HOSTS.minimax),
	custom: openAiStyle(),
	doubao: openAiStyle(),
	agnes: openAiStyle(),
	anthropic: {
		defaultHost: DEFAULT_API_HOSTS.anthropic,
		urls: versionedUrls,
		headers: (apiKey) => ({ 'x-api-key': apiKey, 'anthropic-version': '2023-06-01', ...json }),
		member: 'data',
		read: ({ id, display_name }) => ({ id, name: display_name }),
	},
	gemini: {
		defaultHost: DEFAULT_API_HOSTS.gemini,
		urls: (host, apiKey) => {
			const hosts = new Set([host, host.replace(/\/v1beta$/, '')])
			return [...hosts].map((host) => `${host}/v1beta/models?key=${encodeURIComponent(apiKey)}`)
		},
		headers: () => json,
		member: 'models',
		read: ({ name, displayName }) => ({ id: String(name).replace(/^models\//, ''), name: displayName }),
	},
	ollama: {
		urls: (host) => [`${host}/api/tags`],
		headers: () => ({}),
		member: 'models',
		read: ({ name }) => ({ id: name }),
	},
}

/** The vendor's way, and the host to ask. */
export function modelListOf({ type, baseURL }: ProviderContext): { list: ModelList; host: string } {
	const list = Object.hasOwn(MODEL_LISTS, type) ? MODEL_LISTS[type] : undefined
	if (!list) throw new Error(reason('noModelList', { type }))
	const host = baseURL || list.defaultHost
	if (!host) throw new Error(reason('noHost', { type }))
	return { list, host: trimmedBase(host) }
}
