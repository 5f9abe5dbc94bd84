import type { AdapterFactory, TextAdapter, VendorAdapters } from '../contract'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'

export const createCustomTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) => {
	if (!context.baseURL) {
		throw new Error(
			'Custom vendor text generation requires an API Host (baseURL) — ' +
				'please fill in the endpoint URL in Settings → AI Providers',
		)
	}
	return createOpenAiStyleTextAdapter(context, modelId, context.baseURL, 'Custom')
}

export const custom: VendorAdapters = { text: createCustomTextAdapter }
