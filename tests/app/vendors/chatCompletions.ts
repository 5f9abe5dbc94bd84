import * as z from 'zod'
import type { VendorApi } from './startVendor'
import { checkBody, echo, Parameters, type TextVendorOptions } from './textVendor'

const Call = z.strictObject({
	id: z.string().min(1),
	type: z.literal('function'),
	function: z.strictObject({ name: z.string(), arguments: z.string() }),
})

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
				}),
				z.strictObject({ role: z.literal('tool'), tool_call_id: z.string(), content: z.string() }),
			]),
		)
		.min(1),
	tools: z
		.array(
			z.strictObject({
				type: z.literal('function'),
				function: z.strictObject({ name: z.string(), description: z.string().optional(), parameters: Parameters }),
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

/** The texts of OpenAI, and of everybody who speaks its dialect. */
export function chatCompletions({ apiKey, reply = echo, calls = [] }: TextVendorOptions): VendorApi {
	return ({ method, path, headers, body }) => {
		if (method !== 'POST' || path !== '/v1/chat/completions') return undefined
		if (headers.authorization !== `Bearer ${apiKey}`.trim()) return refused(401, 'Incorrect API key provided.')
		const { data, complaint } = checkBody(ChatRequest, body)
		if (!data) return refused(400, complaint)

		const asked = data.messages.flatMap((message) => (message.role === 'assistant' ? (message.tool_calls ?? []) : []))
		const results = data.messages.filter((message) => message.role === 'tool')
		if (asked.map(({ id }) => id).join() !== results.map((result) => result.tool_call_id).join()) {
			return refused(400, "An assistant message with 'tool_calls' must be followed by tool messages for each of them.")
		}
		const last = data.messages.at(-1)!
		if (last.role === 'user' && data.tools && calls.length > 0) {
			const tool_calls = calls.map(({ name, args }, index) => ({
				id: `call_${index}`,
				type: 'function',
				function: { name, arguments: JSON.stringify(args) },
			}))
			const message = { role: 'assistant', content: null, tool_calls }
			return { body: { choices: [{ index: 0, message, finish_reason: 'tool_calls' }] } }
		}
		const said = last.role === 'tool' ? results.map(({ content }) => content).join(', ') : last.content
		const answer = upToTokens(reply(said), data.max_tokens ?? data.max_completion_tokens)
		return { body: { choices: [{ index: 0, ...answer }] } }
	}
}

/** About as vendors count: a Chinese character is a token, and so are four others. */
function upToTokens(text: string, most = Number.POSITIVE_INFINITY) {
	let tokens = 0
	for (let end = 0; end < text.length; end++) {
		tokens += text.charCodeAt(end) < 0x2e80 ? 0.25 : 1
		if (tokens > most) return { message: { role: 'assistant', content: text.slice(0, end) }, finish_reason: 'length' }
	}
	return { message: { role: 'assistant', content: text }, finish_reason: 'stop' }
}
