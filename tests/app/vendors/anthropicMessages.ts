/*
 * Answers requests to a messages API with tool calls or with text, after checking them as strictly
 * as the vendor would. A request passes the key, the version header, the schema, the pairing of
 * tool calls with results, and then the habits of its model; the first check that fails decides
 * the refusal. What was said last then goes to `callsAfter` if tools were offered, and to `reply`
 * if no call is wanted. No state is kept between requests, so the whole conversation has to come
 * with each one.
 */
import * as z from 'zod'
import type { VendorApi } from './startVendor'
import { callsAfter, checkBody, echo, Parameters, type TextVendorOptions } from './textVendor'

const Text = z.strictObject({ type: z.literal('text'), text: z.string().min(1) })
const ToolUse = z.strictObject({
	type: z.literal('tool_use'),
	id: z.string().min(1),
	name: z.string(),
	input: z.record(z.string(), z.unknown()),
})
/**
 * `is_error` is required here, so a client has to state it for successful results too.
 */
const ToolResult = z.strictObject({
	type: z.literal('tool_result'),
	tool_use_id: z.string(),
	content: z.string(),
	is_error: z.boolean(),
})

/**
 * Strict objects refuse fields that aren't listed. The content of a user turn is either plain text
 * or a list of tool results, so text blocks can't be mixed in with results.
 */
const MessagesRequest = z.strictObject({
	model: z.string().min(1),
	max_tokens: z.int().min(1),
	system: z.string().min(1).optional(),
	temperature: z.number().min(0).max(1).optional(),
	messages: z
		.array(
			z.discriminatedUnion('role', [
				z.strictObject({ role: z.literal('user'), content: z.union([z.string().min(1), z.array(ToolResult).min(1)]) }),
				z.strictObject({
					role: z.literal('assistant'),
					content: z.union([z.string().min(1), z.array(z.discriminatedUnion('type', [Text, ToolUse])).min(1)]),
				}),
			]),
		)
		.min(1),
	tools: z
		.array(z.strictObject({ name: z.string(), description: z.string().optional(), input_schema: Parameters }))
		.min(1)
		.optional(),
	tool_choice: z
		.discriminatedUnion('type', [
			z.strictObject({ type: z.enum(['auto', 'none']) }),
			z.strictObject({ type: z.literal('tool'), name: z.string() }),
		])
		.optional(),
})
type Turn = z.output<typeof MessagesRequest>['messages'][number]

const refused = (status: number, message: string, type = 'invalid_request_error') => ({
	status,
	body: { type: 'error', error: { type, message } },
})

/** Whether the model accepts a temperature, and whether a request can force it to call a tool. */
const MODELS: Record<string, { isWarm: boolean; isForced: boolean } | undefined> = {
	'claude-sonnet-5-6': { isWarm: false, isForced: false },
	'claude-sonnet-5-5': { isWarm: false, isForced: false },
	'claude-opus-5-6': { isWarm: false, isForced: false },
	'claude-opus-5-5': { isWarm: false, isForced: false },
	'claude-haiku-5-5': { isWarm: false, isForced: true },
	'claude-sonnet-5': { isWarm: false, isForced: true },
	'claude-opus-5': { isWarm: false, isForced: true },
	'claude-opus-4-8': { isWarm: false, isForced: true },
	'claude-haiku-4-5': { isWarm: true, isForced: true },
}

/**
 * Applies the rules that depend on the model and so don't fit into the schema. A temperature of 0
 * counts as sent and is refused for a model that isn't warm. The tool choices `auto` and `none`
 * pass for each known model.
 */
function refusalOf({ model, temperature, tool_choice }: z.output<typeof MessagesRequest>) {
	const habits = MODELS[model]
	if (!habits) return refused(404, `model: ${model}`, 'not_found_error')
	if (temperature !== undefined && !habits.isWarm) return refused(400, '`temperature` is deprecated for this model.')
	if (tool_choice?.type !== 'tool' || habits.isForced) return undefined
	return refused(400, 'tool_choice: type "tool" is not supported for this model.')
}

/** The id of a tool call whose result is missing in the next turn. */
function unansweredCall(turns: Turn[]): string | undefined {
	// Plain text, or a turn that doesn't exist, gives an empty list.
	const idsOf = (turn?: Turn) =>
		(Array.isArray(turn?.content) ? turn.content : []).flatMap((block) =>
			block.type === 'tool_use' ? [block.id] : block.type === 'tool_result' ? [block.tool_use_id] : [],
		)
	// The joined ids must match in order as well as in content. If turn 1 calls `a` and `b` and
	// turn 2 answers `b` and `a`, the complaint names `messages.1`. A call in the last turn has no
	// next turn to compare with, so it counts as unanswered.
	const asking = turns.findIndex(
		(turn, index) => turn.role === 'assistant' && idsOf(turn).join() !== idsOf(turns[index + 1]).join(),
	)
	return asking < 0 ? undefined : `messages.${asking}: \`tool_use\` ids were found without \`tool_result\` blocks after`
}

export function anthropicMessages({ apiKey, reply = echo, calls }: TextVendorOptions): VendorApi {
	return ({ method, path, headers, body }) => {
		if (method !== 'POST' || path !== '/v1/messages') return undefined
		if (headers['x-api-key'] !== apiKey) return refused(401, 'invalid x-api-key')
		if (headers['anthropic-version'] !== '2023-06-01') return refused(400, 'anthropic-version: header is required')
		// The default runs if `checkBody` has no complaint, and it reads `data`, which therefore
		// has to be destructured first.
		const { data, complaint = data && unansweredCall(data.messages) } = checkBody(MessagesRequest, body)
		if (!data || complaint) return refused(400, complaint ?? '')
		const refusal = refusalOf(data)
		if (refusal) return refusal

		// The schema requires at least one message, so the last one exists.
		const { content } = data.messages.at(-1)!
		const isOfUser = typeof content === 'string'
		// Several tool results become one text: `18` and `rain` are read as `18, rain`.
		const said = isOfUser ? content : content.map((block) => 'content' in block && block.content).join(', ')
		const wanted = data.tools ? callsAfter(calls, said, isOfUser) : []
		if (wanted.length > 0) {
			// The number of messages grows with the conversation, which keeps the ids of later
			// calls apart: a first question gives `toolu_1_0`, and the request with its result,
			// now three messages long, can lead to `toolu_3_0`.
			const turn = data.messages.length
			const uses = wanted.map(({ name, args }, index) => {
				return { type: 'tool_use', id: `toolu_${turn}_${index}`, name, input: args }
			})
			return { body: { type: 'message', role: 'assistant', content: uses, stop_reason: 'tool_use' } }
		}
		const text = reply(said)
		return { body: { type: 'message', role: 'assistant', content: [{ type: 'text', text }], stop_reason: 'end_turn' } }
	}
}
