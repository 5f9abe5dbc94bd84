/*
 * Answers chat requests in the format of OpenAI's API, with tool calls or with text that may be
 * cut to a token limit. After the key and the schema, two rules about the whole conversation are
 * checked: tool calls must match their results, and thoughts must be present exactly where this
 * vendor expects them. The text said last then decides between calls from `callsAfter` and an
 * answer from `reply`. Nothing is remembered between requests.
 */
import * as z from 'zod'
import type { VendorApi } from './startVendor'
import { callsAfter, checkBody, echo, Parameters, type TextVendorOptions } from './textVendor'

const Call = z.strictObject({
	id: z.string().min(1),
	type: z.literal('function'),
	function: z.strictObject({ name: z.string(), arguments: z.string() }),
})

/**
 * The content of an assistant message must be a string, although an answer with tool calls carries
 * `null` there. A client has to replace it before sending the message back.
 */
const ChatRequest = z.strictObject({
	model: z.string().min(1),
	messages: z
		.array(
			z.discriminatedUnion('role', [
				z.strictObject({ role: z.enum(['system', 'user']), content: z.string() }),
				z.strictObject({
					role: z.literal('assistant'),
					content: z.string(),
					tool_calls: z.array(Call).min(1).optional(),
					reasoning_content: z.string().min(1).optional(),
				}),
				z.strictObject({ role: z.literal('tool'), tool_call_id: z.string(), content: z.string() }),
			]),
		)
		.min(1),
	tools: z
		.array(
			z.strictObject({
				type: z.literal('function'),
				function: z.strictObject({
					name: z.string(),
					description: z.string().optional(),
					parameters: Parameters.extend({ properties: z.record(z.string(), z.unknown()) }),
				}),
			}),
		)
		.min(1)
		.optional(),
	tool_choice: z
		.union([
			z.enum(['auto', 'none']),
			z.strictObject({ type: z.literal('function'), function: z.strictObject({ name: z.string() }) }),
		])
		.optional(),
	temperature: z.number().min(0).max(2).optional(),
	max_tokens: z.int().min(1).optional(),
	max_completion_tokens: z.int().min(1).optional(),
	thinking: z.strictObject({ type: z.enum(['enabled', 'disabled']) }).optional(),
	enable_thinking: z.boolean().optional(),
})

const refused = (status: number, message: string) => ({
	status,
	body: { error: { message, type: 'invalid_request_error' } },
})

interface ChatVendorOptions extends TextVendorOptions {
	/**
	 * The model writes its thoughts before each tool call, and requires them in the next request. DeepSeek and Kimi do
	 * this; other vendors refuse such requests.
	 */
	thinksAloud?: boolean
}

/** Texts of a relay or another vendor with OpenAI's API. OpenAI itself is stricter, see `openAiChat`. */
export function chatCompletions({ apiKey, reply = echo, calls, thinksAloud }: ChatVendorOptions): VendorApi {
	return ({ method, path, headers, body }) => {
		if (method !== 'POST' || path !== '/v1/chat/completions') return undefined
		// Without a key the template would end in a space, which HTTP strips from header values,
		// so the expected value is trimmed as well.
		if (headers.authorization !== `Bearer ${apiKey}`.trim()) return refused(401, 'Incorrect API key provided.')
		const { data, complaint } = checkBody(ChatRequest, body)
		if (!data) return refused(400, complaint)

		// Calls and results are collected over the whole conversation and compared as lists, so
		// results in another order than their calls are refused too.
		const asked = data.messages.flatMap((message) => (message.role === 'assistant' ? (message.tool_calls ?? []) : []))
		const results = data.messages.filter((message) => message.role === 'tool')
		if (asked.map(({ id }) => id).join() !== results.map((result) => result.tool_call_id).join()) {
			return refused(400, "An assistant message with 'tool_calls' must be followed by tool messages for each of them.")
		}
		// Both sides must agree for each assistant message. With `thinksAloud`, a message with
		// tool calls needs its thoughts and one without them must not have any; without
		// `thinksAloud`, thoughts are refused everywhere.
		const strange = data.messages.findIndex(
			(message) =>
				message.role === 'assistant' &&
				Boolean(message.reasoning_content) !== Boolean(thinksAloud && message.tool_calls),
		)
		if (strange >= 0) return refused(400, `messages[${strange}]: \`reasoning_content\` is missing, or not known here`)

		const last = data.messages.at(-1)!
		// Takes the tool messages at the end. For user, assistant, tool, tool the last other role
		// is at index 1, so the slice starts at 2.
		const lastTurn = data.messages.slice(data.messages.findLastIndex(({ role }) => role !== 'tool') + 1)
		const said = last.role === 'tool' ? lastTurn.map(({ content }) => content).join(', ') : last.content
		const wanted = data.tools ? callsAfter(calls, said, last.role === 'user') : []
		if (wanted.length > 0) {
			// Numbering goes on from the calls already in the conversation: after two earlier
			// calls the next one is `call_2`, so ids don't repeat.
			const tool_calls = wanted.map(({ name, args }, index) => ({
				id: `call_${asked.length + index}`,
				type: 'function',
				function: { name, arguments: JSON.stringify(args) },
			}))
			const thoughts = thinksAloud && { reasoning_content: `I need ${wanted[0]?.name}.` }
			const message = { role: 'assistant', content: null, ...thoughts, tool_calls }
			return { body: { choices: [{ index: 0, message, finish_reason: 'tool_calls' }] } }
		}
		// If both limits are sent, `max_tokens` wins. If neither is, the text stays whole.
		const answer = upToTokens(reply(said), data.max_tokens ?? data.max_completion_tokens)
		return { body: { choices: [{ index: 0, ...answer }] } }
	}
}

/** Cuts the text after this many tokens. Chinese characters count as one token, and others as a quarter. */
function upToTokens(text: string, most = Number.POSITIVE_INFINITY) {
	let tokens = 0
	for (let end = 0; end < text.length; end++) {
		// Text that reaches the limit exactly is kept, and the character that exceeds it is
		// dropped. With a limit of 1, `hello` becomes `hell`, since its fifth letter brings the
		// sum to 1.25.
		tokens += text.charCodeAt(end) < 0x2e80 ? 0.25 : 1
		if (tokens > most) return { message: { role: 'assistant', content: text.slice(0, end) }, finish_reason: 'length' }
	}
	return { message: { role: 'assistant', content: text }, finish_reason: 'stop' }
}
