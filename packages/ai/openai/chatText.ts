import { type ApiName, reason } from '#shared'
import type { ProviderContext, TextAdapter, TextRequest, TextResult } from '../contract'
import {
	bearerKey,
	type ErrorAnswer,
	fetchWithRetry,
	jsonPost,
	listOf,
	parsedIfJson,
	readJson,
	refusalIn,
	textOf,
	vendorError,
	versionedBase,
} from '../http'
import { textAdapter, textResult } from '../textAdapter'
import { toChatMessages, toChatToolChoice } from './chatMessages'

interface ChatAnswer extends ErrorAnswer {
	choices: { message?: ChatMessage; finish_reason?: string }[]
}

interface ChatMessage {
	content?: string
	/** What the model thought, as DeepSeek and Kimi tell it. */
	reasoning_content?: string
	tool_calls?: { id?: string; function?: { name?: string; arguments?: string } }[]
}

type LimitName = 'max_tokens' | 'max_completion_tokens'

/** The chat completions dialect, which most vendors speak. */
export function createOpenAiStyleTextAdapter(
	context: ProviderContext,
	modelId: string,
	defaultBaseUrl: string,
	api: ApiName,
): TextAdapter {
	const url = `${versionedBase(context.baseURL || defaultBaseUrl)}/chat/completions`

	async function ask(request: TextRequest, limitName: LimitName = 'max_tokens'): Promise<TextResult> {
		const body = chatBody(modelId, request, limitName)
		const response = await fetchWithRetry(url, jsonPost(context, bearerKey(context), body))
		const answer = await readJson<ChatAnswer>(response)
		if (!response.ok) {
			const error = vendorError(answer, reason('refused', { api: `${api} text`, status: response.status }))
			// Newer models refuse the limit's old name, and say so; other vendors know only that one.
			const isRenamed = limitName === 'max_tokens' && error.message.includes('max_completion_tokens')
			if (isRenamed) return await ask(request, 'max_completion_tokens')
			throw error
		}
		const choice = listOf(answer.choices)[0]
		const finish = textOf(choice?.finish_reason)
		const reasoningContent = textOf(choice?.message?.reasoning_content)
		const toolCalls = listOf(choice?.message?.tool_calls).map(({ id, function: call }, index) => ({
			id: textOf(id),
			name: textOf(call?.name),
			args: parsedIfJson(call?.arguments || '{}'),
			...(index === 0 && reasoningContent && { reasoningContent }),
		}))
		return textResult(
			{ text: textOf(choice?.message?.content), toolCalls, stopReason: finish === 'tool_calls' ? 'tool_use' : finish },
			refusalIn(answer) || reason('noReply', { api }),
		)
	}
	return textAdapter((request) => ask(request))
}

function chatBody(model: string, request: TextRequest, limitName: LimitName): object {
	const { tools, toolChoice = tools && 'auto' } = request
	return {
		model,
		messages: toChatMessages(request),
		tools: tools?.map(({ name, description, parameters }) => ({
			type: 'function',
			// A schema that names no fields at all is refused.
			function: { name, description, parameters: { properties: {}, ...parameters } },
		})),
		tool_choice: toolChoice && toChatToolChoice(toolChoice),
		temperature: request.temperature,
		[limitName]: request.maxOutputTokens,
		// Each vendor reads one of the two.
		...(request.reasoning === 'off' && { thinking: { type: 'disabled' }, enable_thinking: false }),
	}
}
