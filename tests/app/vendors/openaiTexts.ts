/*
 * Plays OpenAI's two text APIs for tests. Both first let `refuse` check key and model, and both
 * use `strangeSetting` for temperature and effort. `openAiChat` adds checks for settings that
 * depend on the model and then hands the request to `chatCompletions`. `openAiResponses` checks
 * the body itself, requires an output for each earlier function call, and then answers with new
 * function calls or with a message, depending on the end of the input.
 */
import * as z from 'zod'
import { chatCompletions } from './chatCompletions'
import { type OpenAiOptions, refusal, refuse } from './openai'
import type { VendorApi } from './startVendor'
import { callsAfter, checkBody, echo, Parameters, type TextVendorOptions } from './textVendor'

type Options = OpenAiOptions & TextVendorOptions

const isClassic = (model: string) => model.startsWith('gpt-4')
const alwaysThinks = (model: string) => ['gpt-6.1-sol', 'gpt-6.2-sol', 'gpt-6.3-astra'].includes(model)

/** The error for a setting that the model doesn't accept. */
function strangeSetting(model: string, temperature: unknown, effort: unknown) {
	// Classic models refuse an effort but take a temperature. The others refuse a temperature,
	// whatever its value, and just those of alwaysThinks refuse the effort 'none'.
	if (isClassic(model)) {
		const message = "Unsupported parameter: 'reasoning_effort' is not supported with this model."
		return effort === undefined ? undefined : refusal(400, { message, param: 'reasoning_effort' })
	}
	if (temperature !== undefined) {
		const message = `Unsupported value: 'temperature' does not support ${temperature} with this model.`
		return refusal(400, { message, param: 'temperature', code: 'unsupported_value' })
	}
	if (effort !== 'none' || !alwaysThinks(model)) return undefined
	const message = "Unsupported value: 'reasoning_effort' does not support 'none' with this model."
	return refusal(400, { message, param: 'reasoning_effort', code: 'unsupported_value' })
}

/** OpenAI's own chat completions. Its newer models accept fewer settings than other vendors with the same API. */
export function openAiChat(options: Options): VendorApi {
	const answer = chatCompletions(options)
	return (request) => {
		if (request.method !== 'POST' || request.path !== '/v1/chat/completions') return undefined
		const refused = refuse(request, options)
		if (refused) return refused
		// The effort is taken out, so the body that reaches chatCompletions has no
		// reasoning_effort.
		const { reasoning_effort: effort, ...body } = request.body
		const { model, temperature, tools } = body
		const unknown = ['thinking', 'enable_thinking'].filter((name) => name in body)
		if (unknown.length > 0) {
			return refusal(400, { message: `Unrecognized request arguments supplied: ${unknown.join(', ')}` })
		}
		if ('max_tokens' in body && !isClassic(model)) {
			const message = "Unsupported parameter: 'max_tokens' is not supported with this model."
			return refusal(400, { message: `${message} Use 'max_completion_tokens' instead.`, param: 'max_tokens' })
		}
		// A missing effort counts as well, so tools need an explicit 'none'. That passes for
		// gpt-6-luna, but strangeSetting then refuses 'none' for gpt-6.1-sol, so the models of
		// alwaysThinks can't use tools here at all.
		if (tools && effort !== 'none' && !isClassic(model)) {
			const message =
				`Function tools with reasoning_effort are not supported for ${model} in /v1/chat/completions. ` +
				"To use function tools, use /v1/responses or set reasoning_effort to 'none'."
			return refusal(400, { message, param: 'reasoning_effort' })
		}
		return strangeSetting(model, temperature, effort) ?? answer({ ...request, body })
	}
}

const Said = z.strictObject({
	role: z.enum(['user', 'assistant', 'system', 'developer']),
	content: z.union([
		z.string(),
		z.array(
			z.discriminatedUnion('type', [
				z.strictObject({ type: z.literal('input_text'), text: z.string() }),
				z.strictObject({ type: z.literal('input_image'), image_url: z.string(), detail: z.string().optional() }),
			]),
		),
	]),
})
/**
 * The calls in the answer also carry an id and a status. This strict object refuses both, so a
 * client has to drop them when it sends a call back as input.
 */
const Call = z.strictObject({
	type: z.literal('function_call'),
	call_id: z.string().min(1),
	name: z.string(),
	arguments: z.string(),
})
const Found = z.strictObject({
	type: z.literal('function_call_output'),
	call_id: z.string().min(1),
	output: z.string(),
})

const ResponsesRequest = z.strictObject({
	model: z.string(),
	instructions: z.string().optional(),
	max_output_tokens: z.int().min(1).optional(),
	temperature: z.number().min(0).max(2).optional(),
	reasoning: z.strictObject({ effort: z.enum(['none', 'low', 'medium', 'high']) }).optional(),
	input: z.array(z.union([Said, Call, Found])).min(1),
	tools: z
		.array(
			z.strictObject({
				type: z.literal('function'),
				name: z.string(),
				description: z.string().optional(),
				parameters: Parameters.extend({ properties: z.record(z.string(), z.unknown()) }),
				// Without this field OpenAI would require a strict schema.
				strict: z.literal(false),
			}),
		)
		.min(1)
		.optional(),
	tool_choice: z
		.union([z.enum(['auto', 'none', 'required']), z.strictObject({ type: z.literal('function'), name: z.string() })])
		.optional(),
})

/** OpenAI's newer API for texts. It has to be used for requests with tools. */
export const openAiResponses =
	(options: Options): VendorApi =>
	(request) => {
		if (request.method !== 'POST' || request.path !== '/v1/responses') return undefined
		const refused = refuse(request, options)
		if (refused) return refused
		const { data, complaint } = checkBody(ResponsesRequest, request.body)
		if (!data) return refusal(400, { message: complaint ?? '' })
		const { model, temperature, reasoning, input, tools } = data
		const strange = strangeSetting(model, temperature, reasoning?.effort)
		if (strange) return strange
		const idsOf = (wanted: string) =>
			input.flatMap((item) => ('type' in item && item.type === wanted ? item.call_id : []))
		const called = idsOf('function_call')
		const missing = called.find((id) => !idsOf('function_call_output').includes(id))
		// A call_id has at least one character, so a found id is truthy, and undefined means that
		// each call has an output.
		if (missing) return refusal(400, { message: `No tool output found for function call ${missing}.`, param: 'input' })

		// Takes the outputs after the last item of another kind. For user, call, call, output,
		// output that item has index 2, so the slice starts at 3 and holds both outputs. It is
		// empty when the input ends with a message.
		const lastTurn = input.slice(input.findLastIndex((item) => !('output' in item)) + 1)
		const last = input.at(-1)!
		// True when the input ends with a message rather than a call or an output.
		const isOfUser = 'role' in last
		const found = lastTurn.map((item) => ('output' in item ? item.output : '')).join(', ')
		const said = isOfUser && typeof last.content === 'string' ? last.content : found
		const wanted = tools ? callsAfter(options.calls, said, isOfUser) : []
		// The numbers of call_id go on after the calls in the input: with two earlier ones the
		// next is call_2, which keeps it apart from call_0 and call_1 of earlier answers.
		const calls = wanted.map(({ name, args }, index) => ({
			...{ type: 'function_call', id: `fc_${index}`, status: 'completed', name, arguments: JSON.stringify(args) },
			call_id: `call_${called.length + index}`,
		}))
		const text = (options.reply ?? echo)(said)
		const words = { type: 'message', role: 'assistant', content: [{ type: 'output_text', text, annotations: [] }] }
		// A reasoning item comes first, so a client can't take the first item for the text. The
		// message is left out when there are calls.
		const output = [{ type: 'reasoning', id: 'rs_1', summary: [] }, ...(calls.length > 0 ? calls : [words])]
		return { body: { id: 'resp_1', status: 'completed', error: null, incomplete_details: null, output } }
	}
