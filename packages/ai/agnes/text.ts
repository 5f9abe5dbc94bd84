import type { AdapterFactory, TextAdapter } from '../contract'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'

export const createAgnesTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) => {
	if (!context.baseURL) {
		throw new Error(
			'Agnes text generation requires an API Host (baseURL) — ' +
				'please fill in the endpoint URL in Settings → AI Providers → Agnes',
		)
	}
	return createOpenAiStyleTextAdapter(context, modelId, context.baseURL, 'Agnes')
}
