/*
 * Sends DashScope's text work through the OpenAI-style adapter, at the text address derived from
 * whichever address the provider stores.
 */
import type { AdapterFactory, TextAdapter } from '../contract'
import { apiBase } from '../http'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'
import { textHost } from './hosts'

export const createDashscopeTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) => {
	const baseURL = textHost(apiBase(context))
	// The context gets the converted address too, so that it agrees with the separate argument.
	return createOpenAiStyleTextAdapter({ ...context, baseURL }, modelId, baseURL, 'DashScope')
}
