/*
 * Sends a text request to Anthropic's Messages API and brings the answer into the common form.
 * `messagesBody` builds the order around what the model accepts, and the blocks of the answer are
 * then sorted into text and tool calls. A refused request throws.
 */
import { reason } from '#shared'
import type { AdapterFactory, TextAdapter, TextRequest } from '../contract'
import {
	type ErrorAnswer,
	fetchWithRetry,
	jsonPost,
	listOf,
	parseApiError,
	readJson,
	refused,
	stringOf,
	versionedBase,
} from '../http'
import { textAdapter, textResult } from '../textAdapter'
import { recordOf } from '../vendors'
import { toAnthropicMessages, toAnthropicToolChoice } from './messages'
import { takesForcedTools, takesTemperature } from './refusedSettings'

interface MessagesAnswer extends ErrorAnswer {
	content: { type?: string; text?: string; id?: string; name?: string; input?: unknown }[]
	stop_reason: string
}

export const createAnthropicTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) => {
	// Without a base URL the host in the vendor's record is used, so that record must have one.
	const url = `${versionedBase(context.baseURL || recordOf('anthropic').host!)}/messages`
	const headers = { 'x-api-key': context.apiKey, 'anthropic-version': '2023-06-01' }
	return textAdapter(async (request) => {
		const response = await fetchWithRetry(url, jsonPost(context, headers, messagesBody(modelId, request)))
		const answer = await readJson<MessagesAnswer>(response)
		const refusal = reason('refused', { api: 'Anthropic text', status: response.status })
		if (!response.ok) throw refused(context, response, parseApiError(answer), refusal)

		const blocks = listOf(answer.content)
		const texts = blocks.filter(({ type }) => type === 'text').map(({ text }) => stringOf(text))
		const toolCalls = blocks
			.filter(({ type }) => type === 'tool_use')
			.map(({ id, name, input }) => ({ id: stringOf(id), name: stringOf(name), args: input }))
		// `end_turn` becomes the common word `stop`; other reasons are passed on as they come.
		const stopReason = stringOf(answer.stop_reason)
		return textResult(
			{ text: texts.join(''), toolCalls, stopReason: stopReason === 'end_turn' ? 'stop' : stopReason },
			reason('noText', { api: 'Anthropic' }),
		)
	})
}

function messagesBody(model: string, request: TextRequest): object {
	const { system, messages } = toAnthropicMessages(request)
	const { tools, toolChoice } = request
	// Models that refuse a forced tool call are asked for it in the system prompt.
	const wanted = tools && typeof toolChoice === 'object' && !takesForcedTools(model) ? toolChoice.name : undefined
	// For `claude-sonnet-5-5` the version counts as 505, which reaches the limit for forced tools.
	// The order then says `auto` and carries this sentence, so the model may still answer in plain
	// text.
	const wish = wanted && `Answer by calling the tool "${wanted}".`
	// Settings that the model refuses are set to undefined, which JSON leaves out. The API
	// requires `max_tokens`, hence the default.
	return {
		model,
		max_tokens: request.maxOutputTokens ?? 4096,
		system: [system, wish].filter(Boolean).join('\n\n') || undefined,
		temperature: takesTemperature(model) ? request.temperature : undefined,
		messages,
		tools: tools?.map(({ name, description, parameters }) => ({ name, description, input_schema: parameters })),
		tool_choice: tools && toolChoice && toAnthropicToolChoice(wanted ? 'auto' : toolChoice),
	}
}
