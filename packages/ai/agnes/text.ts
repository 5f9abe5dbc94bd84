/*
 * Reuses the OpenAI-style chat adapter for Agnes. A provider without a base URL fails here, before
 * any request.
 */
import { reason } from '#shared'
import type { AdapterFactory, TextAdapter } from '../contract'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'

export const createAgnesTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) => {
	if (!context.baseURL) throw new Error(reason('agnesNeedsHost'))
	return createOpenAiStyleTextAdapter(context, modelId, context.baseURL, 'Agnes')
}
