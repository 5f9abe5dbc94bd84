import type { AdapterFactory, TextAdapter, VendorAdapters } from '../contract'
import { DEFAULT_API_HOSTS } from '../hosts'
import { createOpenAiStyleTextAdapter } from './chatText'
import { createOpenAiImageAdapter } from './image'

export const createOpenAiTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	createOpenAiStyleTextAdapter(context, modelId, DEFAULT_API_HOSTS.openai, 'OpenAI')

export const openai: VendorAdapters = { image: createOpenAiImageAdapter, text: createOpenAiTextAdapter }
