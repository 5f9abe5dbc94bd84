/*
 * Passes text work to the OpenAI-style adapter, but throws first if the context has no base URL,
 * because a custom vendor has no host to fall back on.
 */
import { Failure, reason } from '#shared'
import type { AdapterFactory, TextAdapter, VendorAdapters } from '../contract'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'

export const createCustomTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) => {
	if (!context.baseURL) throw new Failure(reason('customNeedsHost'))
	return createOpenAiStyleTextAdapter(context, modelId, context.baseURL, 'Custom')
}

export const custom: VendorAdapters = { text: createCustomTextAdapter }
