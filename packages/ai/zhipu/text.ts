/*
 * Leaves text to the shared OpenAI-style adapter. The `!` relies on Zhipu's record naming a host.
 */
import type { AdapterFactory, TextAdapter } from '../contract'
import { createOpenAiStyleTextAdapter } from '../openai/chatText'
import { recordOf } from '../vendors'

export const createZhipuTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	createOpenAiStyleTextAdapter(context, modelId, recordOf('zhipu').host!, 'Zhipu')
