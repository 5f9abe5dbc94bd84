/*
 * Turns a text request into one call of OpenAI's Responses API and its answer into a text result.
 * The body is built first, then sent, and HTTP refusals are thrown before the output is read.
 * Text, refusals and tool calls are then gathered from the same output list, and the stop reason
 * comes from the answer's status or, failing that, from whether tools were called.
 */
import { type ApiName, reason } from '#shared'
import type { ProviderContext, TextAdapter, TextRequest } from '../contract'
import {
	bearerKey,
	type ErrorAnswer,
	fetchWithRetry,
	jsonPost,
	listOf,
	parseApiError,
	parsedIfJson,
	readJson,
	refused,
	stringOf,
	vendorError,
} from '../http'
import { textAdapter, textResult } from '../textAdapter'
import type { ChatHabits } from '../vendorRecord'
import { toInput } from './responsesInput'

/** One entry of the model's output: a message, a tool call, or thoughts, which are ignored. */
interface OutputItem {
	type?: string
	content?: { type?: string; text?: string; refusal?: string }[]
	call_id?: string
	name?: string
	arguments?: string
}

interface ResponsesAnswer extends ErrorAnswer {
	status: string
	incomplete_details: { reason?: string } | null
	output: OutputItem[]
}

interface Asked {
	context: ProviderContext
	modelId: string
	url: string
	habits: ChatHabits
	api: ApiName
}

/**
 * These states can come with a successful HTTP status, so they are checked separately from
 * `response.ok`.
 */
const WITHOUT_ANSWER = ['failed', 'cancelled']

/** OpenAI's newer call for texts. In the older one, its newer models can't think and use tools together. */
export const createResponsesAdapter = ({ context, modelId, url, habits, api }: Asked): TextAdapter =>
	textAdapter(async (request) => {
		const body = responsesBody(modelId, request, habits)
		const response = await fetchWithRetry(url, jsonPost(context, bearerKey(context), body))
		const answer = await readJson<ResponsesAnswer>(response)
		if (!response.ok) {
			const sentence = reason('refused', { api: `${api} text`, status: response.status })
			throw refused(context, response, parseApiError(answer), sentence)
		}
		const { status = '' } = answer
		if (WITHOUT_ANSWER.includes(status)) throw vendorError(answer, reason('failed', { api: `${api} text` }))

		const output = listOf(answer.output)
		// Parts of all output items in their order. Both the text and the refusals below are taken
		// from this list.
		const words = output.flatMap(({ content }) => listOf(content))
		const toolCalls = output
			.filter(({ type }) => type === 'function_call')
			.map((call) => ({
				id: stringOf(call.call_id),
				name: stringOf(call.name),
				args: parsedIfJson(call.arguments || '{}'),
			}))
		// An incomplete answer keeps its own stop reason even if it has tool calls, since the last
		// call may be cut off. The second argument carries the model's own words of refusal, or a
		// general reason if it gave none.
		return textResult(
			{
				text: words.map(({ type, text }) => (type === 'output_text' ? stringOf(text) : '')).join(''),
				toolCalls,
				stopReason: stopReasonOf(answer) ?? (toolCalls.length > 0 ? 'tool_use' : 'stop'),
			},
			words.map(({ refusal }) => stringOf(refusal)).join('') || reason('noReply', { api }),
		)
	})

/** Why the answer breaks off, or `undefined` if it is complete. */
function stopReasonOf({ status, incomplete_details }: Partial<ResponsesAnswer>): string | undefined {
	// For an incomplete answer, `max_output_tokens` becomes `length`, another cause is passed on
	// as it is, and a missing cause gives `incomplete`.
	if (status !== 'incomplete') return undefined
	const cause = stringOf(incomplete_details?.reason)
	return cause === 'max_output_tokens' ? 'length' : cause || status
}

function responsesBody(model: string, request: TextRequest, habits: ChatHabits): object {
	const { tools, toolChoice = 'auto', maxOutputTokens, temperature, reasoning } = request
	// The habits name the effort as the older call does. Here it has to be nested, so `{
	// reasoning_effort: 'low' }` becomes `reasoning: { effort: 'low' }`. Unless reasoning is
	// `off`, the model's own default applies.
	const { reasoning_effort: effort } = reasoning === 'off' ? habits.leastThinking(model) : {}
	return {
		model,
		...toInput(request),
		tools: tools?.map(({ name, description, parameters }) => ({
			type: 'function',
			name,
			description,
			strict: false,
			parameters: { properties: {}, ...parameters },
		})),
		tool_choice: typeof toolChoice === 'string' ? toolChoice : { type: 'function', name: toolChoice.name },
		temperature: habits.takesTemperature(model) ? temperature : undefined,
		max_output_tokens: maxOutputTokens,
		reasoning: effort ? { effort } : undefined,
	}
}
