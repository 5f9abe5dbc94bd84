import type { AdapterFactory, TextAdapter, VendorAdapters } from '../contract'
import { DEFAULT_API_HOSTS } from '../hosts'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'

export const createOllamaTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	createOpenAiStyleTextAdapter(context, modelId, DEFAULT_API_HOSTS.ollama, 'Ollama')

export const ollama: VendorAdapters = { text: createOllamaTextAdapter }
