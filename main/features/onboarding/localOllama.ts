import { recordOf, textAdapterFor } from '#ai'
import { notifyProvidersChanged } from '../../ipc/push'
import { fetchRemoteModels } from '../providers/remoteModels'
import { upsertProvider } from '../providers/store'

const OLLAMA_URL = recordOf('ollama').host!
const TRIAL_OUTPUT_TOKENS = 300
const SHOWN_CHARACTERS = 2000

export interface LocalModels {
	/** There is one that writes. */
	present: boolean
	models: string[]
}

const contextAt = (baseURL: string) => ({ providerId: 'ollama', type: 'ollama', apiKey: '', baseURL })

/** Which models on this computer write? Never fails. */
export async function probeLocalOllama(baseURL = OLLAMA_URL): Promise<LocalModels> {
	try {
		const models = (await fetchRemoteModels(contextAt(baseURL))).map(({ id }) => id)
		return { present: models.length > 0, models }
	} catch {
		return { present: false, models: [] }
	}
}

/** One answer from a model on this computer, without any key. Texts come from there from then on. */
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
