/*
 * Offers text only, through the shared OpenAI-style adapter, with the recorded local address as
 * the default.
 */
import type { AdapterFactory, TextAdapter, VendorAdapters } from '../contract'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'
import { recordOf } from '../vendors'

export const createOllamaTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	createOpenAiStyleTextAdapter(context, modelId, recordOf('ollama').host!, 'Ollama')

export const ollama: VendorAdapters = { text: createOllamaTextAdapter }
