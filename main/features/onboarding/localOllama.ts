import { recordOf, textAdapterFor } from '#ai'
import { notifyProvidersChanged } from '../../ipc/push'
import { fetchRemoteModels } from '../providers/remoteModels'
import { upsertProvider } from '../providers/store'

const OLLAMA_URL = recordOf('ollama').host!
const TRIAL_OUTPUT_TOKENS = 300
const SHOWN_CHARACTERS = 2000

export interface LocalModels {
	/** Whether there is at least one model that writes texts. */
	present: boolean
	models: string[]
}

const contextAt = (baseURL: string) => ({ providerId: 'ollama', type: 'ollama', apiKey: '', baseURL })

/** Finds the models on this computer that write texts. Never fails. */
export async function probeLocalOllama(baseURL = OLLAMA_URL): Promise<LocalModels> {
	try {
		const models = (await fetchRemoteModels(contextAt(baseURL))).map(({ id }) => id)
		return { present: models.length > 0, models }
	} catch {
		return { present: false, models: [] }
	}
}

/** Asks a model on this computer for an answer. If one comes, Ollama is switched on as a provider for texts. */
export async function tryLocalOllamaGeneration(
	{ model, prompt }: { model: string; prompt: string },
	baseURL = OLLAMA_URL,
): Promise<{ text: string }> {
	const context = contextAt(baseURL)
	const answer = await textAdapterFor(context, model).generate({ prompt, maxOutputTokens: TRIAL_OUTPUT_TOKENS })
	const text = answer.text.trim()
	if (!text) throw new Error('empty response from local model')
	await switchOn(baseURL)
	return { text: text.slice(0, SHOWN_CHARACTERS) }
}

async function switchOn(apiHost: string): Promise<void> {
	const listed = await fetchRemoteModels(contextAt(apiHost))
	const models = listed.map(({ id, ...model }) => ({ modelId: id, ...model }))
	const { name } = recordOf('ollama')
	await notifyProvidersChanged(upsertProvider({ id: 'ollama', type: 'ollama', name, apiHost, enabled: true, models }))
}
