/*
 * Checks that the text adapters turn one common request into the format of each vendor, and the
 * different answers into one common result or error. `start` runs a local test vendor that speaks
 * three formats, and returns an adapter for the provider type. Tests then either let the vendor
 * answer by itself, where it repeats what it was told or calls the weather tool, or queue an
 * answer with `answerNext` before they generate. What was sent is read back through `sentBody`,
 * which looks at the latest request.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { type ProviderContext, type TextMessage, type TextRequest, textAdapterFor } from '#ai'
import { REASONS } from '#shared'
import { anthropicMessages } from '../app/vendors/anthropicMessages'
import { chatCompletions } from '../app/vendors/chatCompletions'
import { geminiContent } from '../app/vendors/geminiContent'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

const weather = { name: 'weather', description: 'Tells the weather', parameters: { type: 'object' } }
/**
 * Both calls are for the same tool, so the name can't tell them apart and their ids have to.
 */
const calls = ['Oslo', 'Rome'].map((city) => ({ name: 'weather', args: { city } }))
const options = { apiKey: 'right', calls }

/** The models of vendors that refuse unknown ones. */
const MODELS: Record<string, string | undefined> = { anthropic: 'claude-haiku-4-5', gemini: 'gemini-3.8-flash' }

let vendor: Vendor
afterEach(() => vendor.close())

async function start(type: string, context: Partial<ProviderContext> = {}) {
	// All three formats are served at one address; the path that an adapter calls decides which
	// one answers.
	vendor = await startVendor(chatCompletions(options), anthropicMessages(options), geminiContent(options))
	// The Gemini adapter gets the bare address and the others one that ends in `/v1/`, so the
	// slash at the end must not spoil their paths.
	const baseURL = vendor.url + (type === 'gemini' ? '' : '/v1/')
	// `context` comes last and so can replace the key and the address or add headers.
	return textAdapterFor({ providerId: 'p1', type, apiKey: 'right', baseURL, ...context }, MODELS[type] ?? 'a-model')
}
/**
 * The order matters: the expected choices of tools are listed in the same order and found by
 * index.
 */
const DIALECTS = ['openai', 'anthropic', 'gemini']
/** The body of the last request. */
const sentBody = () => vendor.requests.at(-1)!.body

test.each(['openai', 'ollama', 'minimax', 'agnes', 'custom', 'anthropic', 'gemini'])(
	'%s writes, also when it was busy at first',
	async (type) => {
		const { generate } = await start(type)
		// A wait of zero seconds lets the adapter try again at once. Just this one answer is
		// queued, so the second request gets the vendor's usual reply.
		vendor.answerNext({ status: 429, headers: { 'retry-after': '0' } })
		const request: TextRequest = {
			prompt: 'hello',
			system: 'Be kind',
			temperature: 0,
			maxOutputTokens: 9,
			reasoning: 'off',
		}
		expect(await generate(request)).toEqual({ text: 'You said: hello', stopReason: 'stop' })
	},
)

test.each(DIALECTS)('%s calls tools and goes on from what they found', async (type) => {
	const { generate } = await start(type)
	const messages: TextMessage[] = [
		{ role: 'system', content: 'Be kind' },
		{ role: 'user', content: 'How warm is it?' },
	]
	const asked = await generate({ prompt: '', messages, tools: [weather] })
	// Gemini is expected to end a turn with calls by a plain `stop`, so a caller must look at
	// `toolCalls` and not rely on `stopReason`.
	expect(asked).toMatchObject({ text: '', toolCalls: calls, stopReason: type === 'gemini' ? 'stop' : 'tool_use' })
	const { toolCalls = [] } = asked
	expect(new Set(toolCalls.map(({ id }) => id)).size).toBe(2)

	const results = toolCalls.map(({ id, name }, index): TextMessage => {
		// One result is a JSON object and the other a bare number, so an adapter must cope with
		// both kinds of content.
		return { role: 'tool', toolCallId: id, name, content: index === 0 ? '{"degrees":3}' : '20' }
	})
	messages.push({ role: 'assistant', content: '', toolCalls }, ...results)
	const { text } = await generate({ prompt: '', messages, tools: [weather] })
	// Finding `20` in the reply shows that the second result, the bare number, has reached the
	// vendor.
	expect(text).toMatch(/^You said: .*20/)
})

test('Anthropic gets the answers to one turn’s calls in one turn', async () => {
	const { generate } = await start('anthropic')
	const call = (id: string): TextMessage => ({
		role: 'assistant',
		content: 'Hm',
		toolCalls: [{ id, name: 'w', args: {} }],
	})
	const answer = (toolCallId: string): TextMessage => ({ role: 'tool', toolCallId, content: 'warm', isError: true })
	const messages = [call('a'), answer('a'), { role: 'user', content: 'And now?' } as const, call('b'), answer('b')]
	await generate({ prompt: '', system: 'Be kind', messages })
	// The request sets no limit, but Anthropic's API requires one, so the adapter fills in 4096.
	expect(sentBody()).toMatchObject({ system: 'Be kind', max_tokens: 4096 })
	// Anthropic has no role for tools: their results go out as turns of the user. The question
	// after the first result remains a turn of its own, which makes five.
	expect(
		sentBody()
			.messages.map(({ role }: TextMessage) => role)
			.join(),
	).toBe('assistant,user,user,assistant,user')
	expect(sentBody().messages[1].content).toEqual([
		{ type: 'tool_result', tool_use_id: 'a', content: 'warm', is_error: true },
	])
})

test('Gemini sees pictures and videos', async () => {
	const { generate } = await start('gemini')
	const media = [{ bytes: Uint8Array.of(1), mimeType: 'video/mp4' }]
	// `[media]` is how the vendor notes an attachment in its reply, so it shows that the video was
	// sent, and before the question.
	expect(await generate({ prompt: 'What is it?', media })).toMatchObject({ text: 'You said: [media] What is it?' })
})

describe('the choice of tools', () => {
	const tools = [weather]
	// After the request come the choices expected from each dialect; `undefined` means that none
	// is sent. An empty list of tools counts as no tools. With `toolChoice: 'none'` but no tools,
	// the chat format still says `none`, while the other two leave it out.
	const cases: [Partial<TextRequest>, chat: unknown, anthropic: unknown, gemini: unknown][] = [
		[{}, undefined, undefined, undefined],
		[{ tools: [] }, undefined, undefined, undefined],
		[{ tools }, 'auto', undefined, undefined],
		[{ toolChoice: 'none' }, 'none', undefined, undefined],
		[{ tools, toolChoice: 'none' }, 'none', { type: 'none' }, { mode: 'NONE' }],
		[
			{ tools, toolChoice: { name: 'weather' } },
			{ type: 'function', function: { name: 'weather' } },
			{ type: 'tool', name: 'weather' },
			{ mode: 'ANY', allowedFunctionNames: ['weather'] },
		],
	]
	test.each(cases)('%j', async (request, ...choices) => {
		for (const [index, type] of DIALECTS.entries()) {
			const { generate } = await start(type)
			await generate({ prompt: 'hello', ...request })
			// Chat and Anthropic bodies have the choice in `tool_choice`, Gemini's has it in
			// `toolConfig`.
			expect(sentBody().tool_choice ?? sentBody().toolConfig?.functionCallingConfig).toEqual(choices[index])
			// The next round overwrites `vendor`, and `afterEach` sees just the last one, so each
			// has to be closed here.
			vendor.close()
		}
	})
})

describe('answers', () => {
	const chat = (message: object, finish_reason?: string) => ({ body: { choices: [{ message, finish_reason }] } })
	const gemini = (parts: object[], finishReason?: string) => ({
		body: { candidates: [{ content: { parts }, finishReason }] },
	})
	// Arguments that break off are passed on as the raw string, since they can't be parsed.
	const badCall = { id: '1', function: { name: 'weather', arguments: '{"city":' } }
	const functionCall = { name: 'weather', args: {} }
	// A string is the message of the expected error, an object the expected result. MiniMax can
	// refuse without an HTTP error, but a `status_code` of 0 means success and must not become the
	// message. Text that was cut off is kept, while an answer that spent its limit on thinking is
	// an error. Gemini's calls come without ids, so these are made from the name and the number of
	// the call: the text between the two calls isn't counted, so the second is `weather_1`.
	const cases: [string, VendorAnswer, object | string][] = [
		['openai', { status: 400, body: { error: { message: 'No such model' } } }, 'No such model'],
		['ollama', { status: 500, body: 'down' }, 'Ollama text HTTP 500: down'],
		['minimax', chat({ content: ' \n' }), 'Empty response from MiniMax'],
		['minimax', { body: { base_resp: { status_code: 1008, status_msg: 'no balance' } } }, 'no balance'],
		[
			'minimax',
			{ body: { choices: null, base_resp: { status_code: 0, status_msg: 'success' } } },
			'Empty response from MiniMax',
		],
		['ollama', { status: 404, body: { error: 'model "x" not found' } }, 'model "x" not found'],
		['custom', { body: '<html>' }, 'Empty response from Custom'],
		['custom', chat({ content: '', reasoning_content: 'Well' }, 'length'), REASONS.answerCutOff],
		['custom', chat({ content: { text: 'lies' }, tool_calls: 'no' }), 'Empty response from Custom'],
		['agnes', chat({ content: ' half ' }, 'length'), { text: 'half', stopReason: 'length' }],
		[
			'openai',
			chat({ tool_calls: [badCall] }),
			{ text: '', toolCalls: [{ id: '1', name: 'weather', args: '{"city":' }] },
		],
		['anthropic', { status: 529 }, 'Anthropic text HTTP 529'],
		['anthropic', { body: { content: [{ type: 'thinking', text: 'hm' }] } }, 'Empty text response from Anthropic'],
		[
			'anthropic',
			{ body: { content: [{ type: 'text', text: 'a' }], stop_reason: 'refusal' } },
			{ text: 'a', stopReason: 'refusal' },
		],
		['gemini', { status: 404, body: Uint8Array.of(60) }, 'Gemini HTTP 404: <'],
		['gemini', { body: { promptFeedback: { blockReason: 'SAFETY' } } }, 'Blocked by Gemini: SAFETY'],
		['gemini', gemini([]), 'Empty text response from Gemini'],
		['gemini', gemini([{ text: 'a' }, { text: 'b ' }], 'MAX_TOKENS'), { text: 'ab', stopReason: 'length' }],
		[
			'gemini',
			gemini([{ functionCall }, { text: 'and' }, { functionCall }]),
			{ text: 'and', toolCalls: ['weather_0', 'weather_1'].map((id) => ({ id, ...functionCall })) },
		],
	]
	test.each(cases)('%s: %j', async (type, answer, expected) => {
		const { generate } = await start(type)
		vendor.answerNext(answer)
		const result = generate({ prompt: 'hello' })
		if (typeof expected === 'string') await expect(result).rejects.toMatchObject({ message: expected })
		else expect(await result).toEqual(expected)
	})
})

// Each vendor words this differently and some give numbers, yet all four must lead to the same
// `kind`, which callers can act on without reading the text.
test.each([
	['openai', "This model's maximum context length is 8192 tokens. However, you requested 9000 tokens."],
	['anthropic', 'prompt is too long: 210000 tokens > 200000 maximum'],
	['gemini', 'The input token count (1200000) exceeds the maximum number of tokens allowed (1048576).'],
	['minimax', 'invalid params, context window exceeds limit'],
])('%s says that a text is too long: %s', async (type, message) => {
	const { generate } = await start(type)
	vendor.answerNext({ status: 400, body: { error: { message } } })
	await expect(generate({ prompt: 'hello' })).rejects.toMatchObject({ kind: 'textTooLong' })
})

/**
 * Matches a body with no `max_tokens` or with another value than 9.
 */
const WITHOUT_LIMIT = expect.not.objectContaining({ max_tokens: 9 })

// The last column shows what the second request still holds. Just what the message complains about
// is dropped or renamed; without a message, temperature and limit stay. In the last row 8191 + 9 =
// 8200 tokens exceed 8192, but the messages alone fit, so leaving out the limit helps, unlike with
// the texts above that are too long themselves.
test.each([
	['openai', "Unsupported parameter: 'max_tokens'. Use 'max_completion_tokens' instead.", { max_completion_tokens: 9 }],
	['openai', 'Unrecognized request arguments supplied: enable_thinking, thinking', { temperature: 0, max_tokens: 9 }],
	['custom', undefined, { temperature: 0, max_tokens: 9 }],
	['gemini', 'Budget 0 is invalid. This model only works in thinking mode.', { temperature: 0, maxOutputTokens: 9 }],
	['anthropic', '`temperature` is deprecated for this model.', { max_tokens: 9 }],
	['custom', 'max_tokens is too large: 9. This model supports at most 8 completion tokens.', WITHOUT_LIMIT],
	[
		'openai',
		'The maximum context length is 8192 tokens. However, you requested 8200 (8191 in the messages, 9 in the completion).',
		WITHOUT_LIMIT,
	],
])('%s answers without the setting that a model refuses: %s', async (type, message, settings) => {
	const { generate } = await start(type)
	vendor.answerNext({ status: 400, body: { error: { message } } })
	const { text } = await generate({ prompt: 'hello', temperature: 0, maxOutputTokens: 9, reasoning: 'off' })
	expect(text).toBe('You said: hello')
	// The refused request and one more: the setting must be put right in a single step.
	expect(vendor.requests).toHaveLength(2)
	// Gemini keeps its settings in `generationConfig`, the others at the top of the body, so the
	// body itself is the fallback.
	const { generationConfig = sentBody() } = sentBody()
	expect(generationConfig).toMatchObject(settings)
})

test('a provider’s own headers win, and a key that cannot be sent stays out of the message', async () => {
	// The key is wrong and the header right, so an answer proves that the header was the one sent.
	const { generate } = await start('openai', { apiKey: 'wrong', headers: { Authorization: 'Bearer right' } })
	expect((await generate({ prompt: 'hello' })).text).toBe('You said: hello')
	// The next `start` replaces `vendor`, so this one would otherwise stay open.
	vendor.close()
	// A line break is not allowed in a header, so the request fails before it is sent. The error
	// must name the header without repeating its value.
	const broken = await start('anthropic', { apiKey: 'sk-secret\nsk-secret' })
	await expect(broken.generate({ prompt: 'hello' })).rejects.toThrow(/^The header "x-api-key" (?!.*secret)/)
})

test('vendors without a host of their own need one', async () => {
	// `start` itself rejects, because the address is checked when the adapter is made and not at
	// the first request.
	await expect(start('custom', { baseURL: '' })).rejects.toThrow(/^Custom vendor .* Settings → AI Providers$/)
})
