/*
 * Checks how texts and pictures are ordered from OpenAI, and how its answers, refusals and
 * download links are read. `startAtOwnHost` sends requests for the real address to a local test
 * vendor, so the adapters see the genuine host and behave as they do there. That matters because
 * the host decides which endpoints and settings are used, as the last two tests show for other
 * vendors and for relays. The vendor is closed when its test finishes, so no clean-up is needed
 * here.
 */
import { describe, expect, test } from 'vitest'
import { type ImageRequest, imageAdapterFor, type TextMessage, type TextRequest, textAdapterFor } from '#ai'
import { openAiImages } from '../app/vendors/openai'
import { openAiChat, openAiResponses } from '../app/vendors/openaiTexts'
import { PICTURE } from '../app/vendors/pictures'
import type { VendorAnswer } from '../app/vendors/startVendor'
import { startAtOwnHost } from './ownHost'

const HOST = 'https://api.openai.com'
const apiKey = 'right'
const calls = ['Oslo', 'Rome'].map((city) => ({ name: 'weather', args: { city } }))
/**
 * Has no `baseURL`, so the adapters must find the address in `HOST` by themselves; otherwise the
 * redirection would miss their requests.
 */
const provider = { providerId: 'p', type: 'openai', apiKey }
const tools = [{ name: 'weather', parameters: { type: 'object' } }]

describe('texts', () => {
	const start = async (model = 'gpt-6.1-sol', context: object = {}) => {
		const options = { apiKey, calls }
		// Both text APIs are needed: at this host a plain request goes to chat completions and one
		// with tools to responses.
		const vendor = await startAtOwnHost(HOST, openAiChat(options), openAiResponses(options))
		return { vendor, generate: textAdapterFor({ ...provider, ...context }, model).generate }
	}

	// The third and fourth columns are what `reasoning: 'off'` and `temperature: 0` turn into;
	// `undefined` means that the setting is left out. Models that take an effort get no
	// temperature, and `gpt-6.1-sol` goes down to `low` where others go to `none`. The `custom`
	// row shows that the address counts and not the provider type.
	test.each([
		['gpt-6.1-sol', 'openai', 'low', undefined],
		['gpt-6-luna', 'openai', 'none', undefined],
		['gpt-6.1-terra', 'custom', 'none', undefined],
		['gpt-4o-mini', 'openai', undefined, 0],
	])('%s is asked once, with what it takes', async (model, type, effort, temperature) => {
		const { vendor, generate } = await start(model, { type, baseURL: 'https://api.openai.com/v1/' })
		const request: TextRequest = { prompt: 'hello', temperature: 0, maxOutputTokens: 99, reasoning: 'off' }
		expect((await generate(request)).text).toBe('You said: hello')
		expect((await generate({ ...request, tools, toolChoice: { name: 'weather' } })).toolCalls).toHaveLength(2)
		const [plain, withTools] = vendor.requests.map(({ body }) => body)
		// Two calls, two requests: the settings were right the first time and no request had to be
		// repeated without one of them.
		expect(vendor.requests).toHaveLength(2)
		expect(plain).toMatchObject({ max_completion_tokens: 99 })
		expect([plain.reasoning_effort, plain.temperature]).toEqual([effort, temperature])
		// The same limit has another name here than in the plain request, because the two APIs
		// differ.
		expect(withTools).toMatchObject({ max_output_tokens: 99, tool_choice: { type: 'function', name: 'weather' } })
		// A model without an effort gets no `reasoning` object at all, hence the `?.`.
		expect([withTools.reasoning?.effort, withTools.temperature]).toEqual([effort, temperature])
	})

	test('a talk goes on from what the tools found', async () => {
		const { vendor, generate } = await start()
		const messages: TextMessage[] = [{ role: 'user', content: 'How warm is it?' }]
		const { toolCalls = [], stopReason } = await generate({ prompt: '', system: 'Be kind', messages, tools })
		expect([toolCalls, stopReason]).toMatchObject([calls, 'tool_use'])
		// The ids from the first answer go back with both the calls and the results, so that each
		// result can be matched to its call. The results read 3° and 4°.
		messages.push(
			{ role: 'assistant', content: 'Let me see.', toolCalls },
			...toolCalls.map(({ id }, index): TextMessage => ({ role: 'tool', toolCallId: id, content: `${index + 3}°` })),
		)
		expect(await generate({ prompt: '', system: 'Be kind', messages, tools })).toEqual({
			...{ text: 'You said: 3°, 4°', stopReason: 'stop' },
		})
		// Six entries: the question, the assistant's words, two calls and two results. The system
		// text is not among them, since it travels as `instructions`.
		expect(vendor.requests[1]!.body).toMatchObject({ instructions: 'Be kind', input: { length: 6 } })
	})

	// Puts a reasoning item before the message, so an adapter that read just the first item would
	// find no text.
	const words = (...content: object[]) => [{ type: 'reasoning' }, { type: 'message', content }]
	const cut = (reason: string) => ({ status: 'incomplete', incomplete_details: { reason } })
	const output = words({ type: 'output_text', text: 'Half ' }, { type: 'output_text', text: 'of it' })
	// The arguments break off in the middle of the JSON. They can't be parsed, so the expected
	// result keeps them as the raw string.
	const badCall = { type: 'function_call', call_id: 'c', name: 'weather', arguments: '{"ci' }
	// A string is the message of the expected error, an object the expected result. Text that was
	// cut off is still returned, its parts joined and `stopReason` telling why it ended. A failed
	// answer is an error even though it has output, and so is a refusal.
	test.each<[VendorAnswer, object | string]>([
		[{ body: { ...cut('max_output_tokens'), output } }, { text: 'Half of it', stopReason: 'length' }],
		[{ body: { ...cut('content_filter'), output } }, { text: 'Half of it', stopReason: 'content_filter' }],
		[
			{ body: { ...cut('max_output_tokens'), output: [badCall] } },
			{ text: '', toolCalls: [{ id: 'c', name: 'weather', args: '{"ci' }], stopReason: 'length' },
		],
		[
			{ body: { status: 'completed', output: words({ type: 'refusal', refusal: 'I may not help with it.' }) } },
			'I may not help with it.',
		],
		[{ body: { status: 'completed', output: [] } }, 'Empty response from OpenAI'],
		[{ body: { status: 'failed', error: { code: 'server_error', message: 'Sorry' }, output } }, 'Sorry'],
		[{ status: 500, body: '' }, 'OpenAI text HTTP 500'],
	])('%j', async (answer, expected) => {
		const { vendor, generate } = await start()
		vendor.answerNext(answer)
		// The tools are there to send the request to the responses API, whose format the queued
		// answers have.
		const result = generate({ prompt: 'hello', tools })
		if (typeof expected === 'string') await expect(result).rejects.toMatchObject({ message: expected })
		else expect(await result).toEqual(expected)
	})
})

describe('pictures', () => {
	const request: ImageRequest = { prompt: 'a cat', mode: 't2i' }
	const start = async (model = 'gpt-image-2.6-flare') => {
		const vendor = await startAtOwnHost(HOST, openAiImages({ apiKey }))
		return { vendor, generate: imageAdapterFor(provider, model).generate }
	}

	test('come in every shape, as many as are wanted, with what they cost', async () => {
		const { vendor, generate } = await start()
		const ratios = ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '21:9']
		// One after the other, so that the requests arrive in the order of `ratios` and can be
		// compared by index below.
		for (const ratio of ratios) await generate({ ...request, ratio })
		const shapes = vendor.requests.map(({ body }) => {
			const [width, height] = body.size.split('x').map(Number)
			return width / height
		})
		for (const [index, ratio] of ratios.entries()) {
			const [width = 0, height = 0] = ratio.split(':').map(Number)
			// One decimal place allows a difference of less than 0.05, which leaves room for sizes
			// that can't match a ratio exactly.
			expect(shapes[index]).toBeCloseTo(width / height, 1)
		}
		const png = { bytes: PICTURE.png, mimeType: 'image/png' }
		// Comes to (100 + 84,000) / 1,000,000 = 0.0841 dollars. It is expected once for the whole
		// order and not in each picture.
		const costUsd = (20 * 5 + 2 * 1400 * 30) / 1_000_000
		expect(await generate({ ...request, n: 2 })).toEqual({ ...png, more: [png], costUsd })
	})

	test('are made from others, in their shape or a chosen one', async () => {
		const { vendor, generate } = await start()
		// `ratio` alone doesn't reshape an edit: the size stays `auto`. Just a `chosenRatio` does,
		// and 3:2 becomes 1536x1024.
		const after: ImageRequest = { ...request, mode: 'i2i', ratio: '16:9', refImages: [PICTURE.png, PICTURE.webp] }
		await generate(after)
		await generate({ ...after, chosenRatio: '3:2' })
		expect(vendor.requests.map(({ path, body }) => [path, body.size])).toEqual([
			['/v1/images/edits', 'auto'],
			['/v1/images/edits', '1536x1024'],
		])
		// Sixteen characters reach just past the media type. The request gives plain bytes, so the
		// adapter has to tell PNG from WebP by itself.
		const types = vendor.requests[0]!.body.images.map((image: { image_url: string }) => image.image_url.slice(0, 16))
		expect(types).toEqual(['data:image/png;b', 'data:image/webp;'])
	})

	const b64_json = Buffer.from(PICTURE.png).toString('base64')
	// Lies at the redirected host, so a download takes the next queued answer just as an order
	// does.
	const url = 'https://api.openai.com/files/picture'
	const list = (...data: object[]) => ({ body: { data } })
	const linked: VendorAnswer = { headers: { 'content-type': 'image/png' }, body: PICTURE.png }
	const png = { bytes: PICTURE.png, mimeType: 'image/png' }
	// What the result says in addition if some pictures arrived and one could not be fetched.
	const lost = { lost: 1, failure: new Error('OpenAI image result download failed (HTTP 403)') }
	// The first answer is for the order, the others are for the downloads. Broken connections,
	// 404, 502 and a web page instead of a picture are tried again, up to three failures in a row
	// here, while 403 is final. If other pictures of the order are there, they are returned and
	// the missing one is counted in `lost`; if it was the only one, the call fails. An entry
	// without a picture is passed over at the end of a list but is an error at its start.
	test.each<[VendorAnswer[], object | string]>([
		[[list({ b64_json }, { url }, {}), linked], { ...png, more: [png] }],
		[[list({ url }), { ...linked, hangUp: 'midway' }, { status: 502 }, linked], png],
		[[list({ url }), { status: 404 }, linked], png],
		[[list({ url }, { b64_json }, { b64_json }), { status: 403 }], { ...png, more: [png], ...lost }],
		[[list({ url }), { headers: { 'content-type': 'text/html' }, body: 'Sign in' }, linked], png],
		[[list({ url }), { status: 502 }, { status: 502 }, { status: 502 }, linked], png],
		[[{ hangUp: 'midway', body: {} }], 'The answer broke off: other side closed'],
		[[{ body: { error: 'Too dark' } }], 'Too dark'],
		[[list({}, { b64_json })], 'OpenAI images/generations returned no b64_json or url'],
		[[list()], 'OpenAI images/generations returned no data'],
		[[{ status: 502, body: new TextEncoder().encode('<html>Gone') }], 'OpenAI image HTTP 502: Gone'],
		[[list({ url }), { status: 403 }], 'OpenAI image result download failed (HTTP 403)'],
	])('may come by links: %j', async (answers, expected) => {
		const { vendor, generate } = await start()
		vendor.answerNext(...answers)
		if (typeof expected === 'string') await expect(generate(request)).rejects.toMatchObject({ message: expected })
		else expect(await generate(request)).toEqual(expected)
	})

	// The text is the same for both codes, so the code must decide between `busy` and
	// `accountEmpty`. With no headers given, the wait of 20,000 ms can come just from the `20s` in
	// the text.
	const tooMany = (code: string, headers = {}) => ({
		...{ status: 429, headers },
		body: { error: { code, message: 'Please try again in 20s.' } },
	})
	// Without an answer in the second column the vendor replies by itself, and it doesn't know
	// these models.
	test.each<[string, VendorAnswer | undefined, object]>([
		['gpt-image-1.5', undefined, { kind: 'gone' }],
		['dall-e-3', undefined, { kind: 'gone' }],
		['gpt-image-9', undefined, { kind: 'gone' }],
		['gpt-image-2.6-flare', tooMany('rate_limit_exceeded'), { kind: 'busy', retryAfterMs: 20_000 }],
		['gpt-image-2.6-flare', tooMany('insufficient_quota'), { kind: 'accountEmpty' }],
		[
			'gpt-image-2.6-flare',
			{ status: 400, body: { error: { code: 'moderation_blocked' } } },
			{ kind: 'contentRefused' },
		],
	])('%s, refused with %j', async (model, answer, expected) => {
		const { vendor, generate } = await start(model)
		if (answer) vendor.answerNext(answer)
		await expect(generate(request)).rejects.toMatchObject(expected)
		// Not even `busy` is repeated here; the waiting time is passed on to the caller instead.
		expect(vendor.requests).toHaveLength(1)
	})
})

// The last column is all that the body may hold besides model and messages. DeepSeek is told to
// switch thinking off, while the other two get no setting for it.
test.each([
	['https://api.deepseek.com', 'deepseek-flash', { thinking: { type: 'disabled' } }],
	['https://api.moonshot.cn/v1', 'kimi-k3', {}],
	['https://api.groq.com/openai/v1', 'openai/gpt-oss-120b', {}],
])('%s is asked for a quick answer in its own way', async (baseURL, model, members) => {
	// Just the origin is replaced, so a path such as `/openai/v1` stays in the requests. No API is
	// given, which is why the next line has to queue the answer.
	const vendor = await startAtOwnHost(new URL(baseURL).origin)
	vendor.answerNext({ body: { choices: [{ message: { content: 'Hi' } }] } })
	await textAdapterFor({ ...provider, baseURL }, model).generate({ prompt: 'hello', reasoning: 'off' })
	const { model: _, messages, ...rest } = vendor.requests[0]!.body
	// `toEqual` on the remaining members also catches a setting that was added by mistake.
	expect(rest).toEqual(members)
})

test('relays keep to what everybody knows', async () => {
	const vendor = await startAtOwnHost(HOST)
	// The vendor's own address is not OpenAI's, so the adapters take it for a relay, although type
	// and models are OpenAI's.
	const relay = { ...provider, baseURL: vendor.url }
	// One answer for each of the three calls below. They all fail, which is why their errors are
	// swallowed: just the requests matter here.
	vendor.answerNext(...Array(3).fill({ status: 418 }))
	await textAdapterFor(relay, 'gpt-6.1-sol')
		.generate({ prompt: 'hello', tools })
		.catch(() => {})
	for (const model of ['gpt-image-1.5', 'painter']) {
		const refImages = model === 'painter' ? [PICTURE.png] : undefined
		await imageAdapterFor(relay, model)
			.generate({ prompt: 'a cat', mode: 't2i', ratio: '16:9', refImages })
			.catch(() => {})
	}
	// Tools go to chat completions here and not to responses. The known image model gets a size
	// worked out from 16:9; the unknown one gets none but is asked for `b64_json`. Its reference
	// picture leads to the edits endpoint although the mode is `t2i`.
	expect(vendor.requests.map(({ path, body }) => [path, body.size, body.response_format])).toEqual([
		['/v1/chat/completions', undefined, undefined],
		['/v1/images/generations', '1536x1024', undefined],
		['/v1/images/edits', undefined, 'b64_json'],
	])
})
