/*
 * Serves the text models through the shared OpenAI-style adapter, with the recorded host as the
 * default address.
 */
import type { AdapterFactory, TextAdapter } from '../contract'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'
import { recordOf } from '../vendors'

export const createMinimaxTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	createOpenAiStyleTextAdapter(context, modelId, recordOf('minimax').host!, 'MiniMax')
