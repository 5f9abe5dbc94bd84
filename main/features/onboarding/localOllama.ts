import { textAdapterFor } from '#ai'

const OLLAMA_URL = 'http://127.0.0.1:11434'
const PROBE_TIMEOUT_MS = 3000
const SHOWN_MODELS = 10
const TRIAL_OUTPUT_TOKENS = 300
const SHOWN_CHARACTERS = 2000

export interface LocalModels {
	present: boolean
	models: string[]
}

/** Is a model server running on this computer, and which models does it have? Never fails. */
export async function probeLocalOllama(baseUrl = OLLAMA_URL): Promise<LocalModels> {
	try {
		const response = await fetch(`${baseUrl}/api/tags`, { signal: AbortSignal.timeout(PROBE_TIMEOUT_MS) })
		const { models } = (await response.json()) as { models: { name: string }[] }
		return { present: true, models: models.slice(0, SHOWN_MODELS).map((model) => model.name) }
	} catch {
		return { present: false, models: [] }
	}
}

/** One answer from a model on this computer, without any key. */
export async function tryLocalOllamaGeneration(
	{ model, prompt }: { model: string; prompt: string },
	baseURL = OLLAMA_URL,
): Promise<{ text: string }> {
	const context = { providerId: 'onboarding-ollama-try', type: 'ollama', apiKey: '', baseURL }
	const answer = await textAdapterFor(context, model).generate({ prompt, maxOutputTokens: TRIAL_OUTPUT_TOKENS })
	const text = answer.text.trim()
	if (!text) throw new Error('empty response from local model')
	return { text: text.slice(0, SHOWN_CHARACTERS) }
}
