import { chatCompletions } from './chatCompletions'
import type { VendorApi } from './startVendor'

const refused = (status: number, error: string) => ({ status, body: { error } })

/** Ollama on the user's computer. `models` are those that the user has installed, each with its capabilities. */
export function ollama(models: Record<string, string[]>): VendorApi {
	const write = chatCompletions({ apiKey: '' })
	return (request) => {
		const { method, path, body } = request
		if (method === 'GET' && path === '/api/tags') {
			return { body: { models: Object.keys(models).map((name) => ({ name, model: name, size: 4_920_753_328 })) } }
		}
		if (method !== 'POST') return undefined
		const abilities = models[body.model]
		const missing = refused(404, `model "${body.model}" not found`)
		if (path === '/api/show') return abilities ? { body: { capabilities: abilities } } : missing
		if (path !== '/v1/chat/completions') return undefined
		if (!abilities) return missing
		return abilities.includes('completion') ? write(request) : refused(400, `"${body.model}" does not support chat`)
	}
}

/** The first model can't write texts. Real lists can begin with such a model too, because they are sorted by date. */
export const OWN_MODELS = {
	'nomic-embed-text:latest': ['embedding'],
	'llava:7b': ['completion', 'vision'],
	'qwen3:8b': ['completion', 'tools'],
}
