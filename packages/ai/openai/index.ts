/*
 * Binds the OpenAI record's host and name to the shared chat-style text adapter, and pairs the
 * result with the image adapter for export.
 */
import type { AdapterFactory, TextAdapter, VendorAdapters } from '../contract'
import { recordOf } from '../vendors'
import { createOpenAiStyleTextAdapter } from './chatText'
import { createOpenAiImageAdapter } from './image'

export const createOpenAiTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	createOpenAiStyleTextAdapter(context, modelId, recordOf('openai').host!, 'OpenAI')

export const openai: VendorAdapters = { image: createOpenAiImageAdapter, text: createOpenAiTextAdapter }
