const OLLAMA_URL = 'http://127.0.0.1:11434'
const PROBE_TIMEOUT_MS = 3000
const SHOWN_MODELS = 10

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
