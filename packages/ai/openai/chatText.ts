/*
 * Sends a text request to a chat completions address and turns the answer into a result with text,
 * tool calls and a stop reason. The vendor's `ChatHabits` shape the body, and `textAdapter` wraps
 * the call. If the habits say that tools don't go through chat, requests with tools take the
 * Responses adapter instead, and those without tools stay here.
 */
import { type ApiName, reason } from '#shared'
import type { ProviderContext, TextAdapter, TextRequest, TextResult } from '../contract'
import {
	bearerKey,
	type ErrorAnswer,
	fetchWithRetry,
	jsonPost,
	listOf,
	parseApiError,
	parsedIfJson,
	readJson,
	refusalIn,
	refused,
	stringOf,
	versionedBase,
} from '../http'
import { textAdapter, textResult } from '../textAdapter'
import { type ChatHabits, chatHabits } from '../vendorRecord'
import { ownRecordOf } from '../vendors'
import { toChatMessages, toChatToolChoice } from './chatMessages'
import { createResponsesAdapter } from './responses'

interface ChatAnswer extends ErrorAnswer {
	choices: { message?: ChatMessage; finish_reason?: string }[]
}

interface ChatMessage {
	content?: string
	/** Why the model won't answer. */
	refusal?: string
	/** The model's thoughts, which DeepSeek and Kimi send. */
	reasoning_content?: string
	/**
	 * `arguments` is JSON in a string, not an object.
	 */
	tool_calls?: { id?: string; function?: { name?: string; arguments?: string } }[]
}

/**
 * For services whose `ChatHabits` aren't known. Both fields ask the model not to think. If a service names them
 * in a refusal, `textAdapter` repeats the request without them.
 */
const GUESSED_HABITS = chatHabits(() => ({ thinking: { type: 'disabled' }, enable_thinking: false }))

/** A text adapter for OpenAI's API, which most vendors offer, too. */
export function createOpenAiStyleTextAdapter(
	context: ProviderContext,
	modelId: string,
	defaultBaseUrl: string,
	api: ApiName,
): TextAdapter {
	const base = versionedBase(context.baseURL || defaultBaseUrl)
	const habits = ownRecordOf(context)?.chat ?? GUESSED_HABITS

	// `limit` is the name of the field for the most output tokens. It is a parameter so that the
	// call can repeat itself under the other name.
	async function ask(request: TextRequest, limit = habits.limit): Promise<TextResult> {
		const body = chatBody(modelId, request, { ...habits, limit })
		const response = await fetchWithRetry(`${base}/chat/completions`, jsonPost(context, bearerKey(context), body))
		const answer = await readJson<ChatAnswer>(response)
		if (!response.ok) {
			const sentence = reason('refused', { api: `${api} text`, status: response.status })
			const error = refused(context, response, parseApiError(answer), sentence)
			// Newer models refuse `max_tokens` and name the new field, which some vendors don't know.
			const isRenamed = limit === 'max_tokens' && error.message.includes('max_completion_tokens')
			// Repeats at most once, because `limit` is then no longer "max_tokens". The new name
			// isn't remembered, so the next request begins with the habit's name again.
			if (isRenamed) return await ask(request, 'max_completion_tokens')
			throw error
		}
		const choice = listOf(answer.choices)[0]
		const finish = stringOf(choice?.finish_reason)
		const reasoningContent = stringOf(choice?.message?.reasoning_content)
		// Missing or empty arguments are read as "{}", which suits tools without parameters. The
		// thoughts are attached to the first call only, and `toChatMessage` sends them back from
		// there.
		const toolCalls = listOf(choice?.message?.tool_calls).map(({ id, function: call }, index) => ({
			id: stringOf(id),
			name: stringOf(call?.name),
			args: parsedIfJson(call?.arguments || '{}'),
			...(index === 0 && reasoningContent && { reasoningContent }),
		}))
		// The second argument explains a missing reply, from the most specific source to the most
		// general: the service's error, the model's own refusal, then a fixed sentence.
		return textResult(
			{
				text: stringOf(choice?.message?.content),
				toolCalls,
				stopReason: finish === 'tool_calls' ? 'tool_use' : finish,
			},
			refusalIn(answer) || stringOf(choice?.message?.refusal) || reason('noReply', { api }),
		)
	}

	const chat = textAdapter((request) => ask(request))
	if (habits.toolsBy === 'chat') return chat
	const responses = createResponsesAdapter({ context, modelId, url: `${base}/responses`, habits, api })
	// The choice is made for each request, and an empty list of tools counts as none.
	return { generate: (request) => (request.tools?.length ? responses : chat).generate(request) }
}

/**
 * Fields that are undefined disappear when the body becomes JSON, so a setting that isn't wanted
 * isn't sent at all. The token limit goes under the name in `habits.limit`: 500 tokens with
 * "max_tokens" give `max_tokens: 500`. The fields from `leastThinking` come last and would replace
 * earlier ones of the same name.
 */
function chatBody(model: string, request: TextRequest, habits: ChatHabits): object {
	// The choice is "auto" only if there are tools; otherwise it stays undefined.
	const { tools, toolChoice = tools && 'auto' } = request
	return {
		model,
		messages: toChatMessages(request),
		tools: tools?.map(({ name, description, parameters }) => ({
			type: 'function',
			// Some vendors refuse a schema without `properties`.
			function: { name, description, parameters: { properties: {}, ...parameters } },
		})),
		tool_choice: toolChoice && toChatToolChoice(toolChoice),
		temperature: habits.takesTemperature(model) ? request.temperature : undefined,
		[habits.limit]: request.maxOutputTokens,
		...(request.reasoning === 'off' && habits.leastThinking(model)),
	}
}
