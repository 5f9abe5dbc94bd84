import type { ProviderContext, TextAdapter, TextRequest } from '../contract'
import {
	bearerKey,
	type ErrorAnswer,
	fetchWithRetry,
	jsonPost,
	listOf,
	readJson,
	textOf,
	trimmedBaseWithoutVersion,
	vendorError,
} from '../http'
import { parsedOr, textResult } from '../textResult'
import { toChatMessages, toChatToolChoice } from './chatMessages'

interface ChatAnswer extends ErrorAnswer {
	choices: { message?: ChatMessage; finish_reason?: string }[]
}

interface ChatMessage {
	content?: string
	tool_calls?: { id: string; function?: { name: string; arguments: string } }[]
}

/** The chat completions dialect, which most vendors speak. `label` names the vendor in messages. */
export function createOpenAiStyleTextAdapter(
	context: ProviderContext,
	modelId: string,
	defaultBaseUrl: string,
	label: string,
): TextAdapter {
	const url = `${trimmedBaseWithoutVersion(context.baseURL || defaultBaseUrl)}/v1/chat/completions`
	return {
		generate: async (request) => {
			const response = await fetchWithRetry(url, jsonPost(context, bearerKey(context), chatBody(modelId, request)))
			const answer = await readJson<ChatAnswer>(response)
			if (!response.ok) throw vendorError(answer, `${label} text HTTP ${response.status}`)

			const choice = listOf(answer.choices)[0]
			const toolCalls = listOf(choice?.message?.tool_calls).map(({ id, function: call }) => ({
				id: textOf(id),
				name: textOf(call?.name),
				args: parsedOr(call?.arguments ?? '', call?.arguments),
			}))
			const reason = textOf(choice?.finish_reason)
			return textResult(
				{
					text: textOf(choice?.message?.content),
					toolCalls,
					stopReason: reason === 'tool_calls' ? 'tool_use' : reason,
				},
				`Empty response from ${label}`,
			)
		},
	}
}

function chatBody(model: string, request: TextRequest): object {
	const tools = request.tools?.length
		? request.tools.map(({ name, description, parameters }) => ({
				type: 'function',
				function: { name, description, parameters },
			}))
		: undefined
	const toolChoice = request.toolChoice ?? (tools && 'auto')
	return {
		model,
		messages: toChatMessages(request),
		tools,
		tool_choice: toolChoice && toChatToolChoice(toolChoice),
		temperature: request.temperature,
		max_tokens: request.maxOutputTokens,
		// Vendors of this dialect read one or the other.
		...(request.reasoning === 'off' && { thinking: { type: 'disabled' }, enable_thinking: false }),
	}
}
