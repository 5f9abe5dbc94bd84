import type { AdapterFactory, TextAdapter } from '../contract'
import { DEFAULT_API_HOSTS } from '../hosts'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'

export const createMinimaxTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	createOpenAiStyleTextAdapter(context, modelId, DEFAULT_API_HOSTS.minimax, 'MiniMax')
