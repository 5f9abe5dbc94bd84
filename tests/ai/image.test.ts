/*
 * Runs the image adapters of several vendors against test servers and compares how they count
 * images, pass on references, choose shapes and report failures. `start` looks up the vendor's API
 * and path in `VENDORS`, puts a new server into the shared `vendor` and returns the adapter for
 * that type's default model. The requests the server records show what was sent, and replies
 * queued with `answerNext` stand in front of its usual ones. The hook closes just the latest
 * server, so a test that starts two closes the first itself.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { type ImageRequest, imageAdapterFor, type ProviderContext, recordOf, repeatSingles } from '#ai'
import { geminiContent } from '../app/vendors/geminiContent'
import { falImages, minimaxImages, openAiImages, seedream } from '../app/vendors/imageVendors'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

const options = { apiKey: 'right' }
/**
 * Some paths end in a slash and some don't, so the adapters have to build a correct address from
 * either form.
 */
const VENDORS = {
	gemini: { api: geminiContent(options), path: '/v1beta' },
	openai: { api: openAiImages(options), path: '/v1' },
	doubao: { api: seedream(options), path: '/api/v3/' },
	fal: { api: falImages(options), path: '/' },
	minimax: { api: minimaxImages(options), path: '/v1/' },
}
type VendorType = keyof typeof VENDORS

let vendor: Vendor
afterEach(() => vendor?.close())

async function start(type: VendorType, context: Partial<ProviderContext> = {}) {
	const { api, path } = VENDORS[type]
	vendor = await startVendor(api)
	// `context` comes last, so even an explicit `baseURL: undefined` removes the server's address,
	// which the last test relies on.
	const provider = { providerId: 'p1', type, apiKey: 'right', baseURL: vendor.url + path, ...context }
	return imageAdapterFor(provider, recordOf(type).defaults.Image!)
}
const REQUEST: ImageRequest = { prompt: 'a cat', mode: 't2i' }
const png = { bytes: PICTURE.png, mimeType: 'image/png' }

// The count is rounded down, so 2.7 gives two images, and undefined, 0 or a negative number gives
// one. Gemini's row expects a single image either way, because its adapter makes one per order;
// `repeatSingles` is what orders more.
test.each<[VendorType, object]>([
	['gemini', png],
	['openai', { ...png, more: [png] }],
	['doubao', { ...png, more: [png] }],
	['fal', { ...png, mimeType: 'image/webp', more: [{ ...png, mimeType: 'image/webp' }] }],
	['minimax', { ...png, more: [png] }],
])('%s makes as many images as are asked for', async (type, both) => {
	const { generate } = await start(type)
	expect(await generate({ ...REQUEST, n: 2.7 })).toEqual(both)
	// Without `more`, the expected pair becomes the expected single image.
	const { more: _, ...one } = both as { more?: object }
	for (const n of [undefined, 0, -3]) expect(await generate({ ...REQUEST, n })).toEqual(one)
})

describe('references', () => {
	const PNG_START = 'data:image/png;base64,'
	const request: ImageRequest = { ...REQUEST, mode: 'i2i', refImages: [Uint8Array.of(1), Uint8Array.of(2)] }
	// The addresses belong to `refImages` by position, so the second image has none and must
	// travel as data.
	const refImageUrls = ['https://a/1.png', undefined]
	// One image with two entries for addresses: the surplus entry must not add an image.
	const one = { ...request, refImages: [Uint8Array.of(1)], refImageUrls }

	test('go to Gemini inside the turn', async () => {
		const { generate } = await start('gemini')
		await generate({ ...request, refImageUrls })
		const [{ parts }] = vendor.requests[0]!.body.contents
		// The first part is the prompt and has no data. AQ== and Ag== are the bytes 1 and 2, so
		// the first image goes as data although it has an address.
		expect(parts.map((part: { inlineData?: { data: string } }) => part.inlineData?.data)).toEqual([
			undefined,
			'AQ==',
			'Ag==',
		])
	})

	test.each(['doubao'] as const)('go to %s by their address where they have one', async (type) => {
		const { generate } = await start(type)
		await generate({ ...request, refImageUrls })
		await generate(one)
		const sent = vendor.requests.map(({ body }) => body.image)
		// Two references make a list, but a single one is sent as a plain string.
		expect(sent).toEqual([['https://a/1.png', `${PNG_START}Ag==`], 'https://a/1.png'])
	})

	test('are more than MiniMax can take', async () => {
		const { generate } = await start('minimax')
		// The mode is set back to t2i, so it is the reference itself that has to cause the
		// refusal.
		await expect(generate({ ...one, mode: 't2i' })).rejects.toThrow(
			'MiniMax image-01 only supports text-to-image (t2i)',
		)
		expect(vendor.requests).toEqual([])
	})
})

// 1920x1080 divides to 1.78 and becomes 16:9. A ratio outside the known ones, such as 21:9, and a
// width of 0 both fall back to 1:1.
test.each<[VendorType, Record<string, string>]>([
	[
		'minimax',
		{ '1920x1080': '16:9', '1080x1920': '9:16', '1024x1024': '1:1', '3:4': '3:4', '21:9': '1:1', '0x900': '1:1' },
	],
])('%s gets a shape that it knows', async (type, shapes) => {
	const { generate } = await start(type)
	for (const ratio of Object.keys(shapes)) await generate({ ...REQUEST, ratio })
	// Keys like these keep the order in which they were written, so the requests can be compared
	// with the values by position.
	expect(vendor.requests.map(({ body }) => body.size ?? body.aspect_ratio)).toEqual(Object.values(shapes))
})

test('a ratio that somebody has chosen is sent to those who would crop to any other', async () => {
	const gemini = repeatSingles(await start('gemini'))
	vendor.answerNext({ status: 400, body: { error: { message: 'Too dark' } } })
	expect(await gemini.generate({ ...REQUEST, n: 4, ratio: '16:9', chosenRatio: '16:9' })).toEqual({
		...png,
		more: [png, png],
	})
	const ratios = vendor.requests.map(({ body }) => body.generationConfig.imageConfig)
	// The order that failed carried the ratio too, hence four entries for three pictures.
	expect(ratios).toEqual(Array(4).fill({ aspectRatio: '16:9' }))
	vendor.close()

	const { generate } = await start('openai')
	// `ratio` stays at 9:16 throughout, so the size can come from `chosenRatio` alone: 3:4 gives
	// the upright 1024x1536, and undefined gives no size at all.
	for (const chosenRatio of ['16:9', '3:4', '1:1', undefined])
		await generate({ ...REQUEST, ratio: '9:16', chosenRatio })
	expect(vendor.requests.map(({ body }) => body.size)).toEqual(['1536x1024', '1024x1536', '1024x1024', undefined])
})

describe('answers', () => {
	const b64_json = Buffer.from(PICTURE.png).toString('base64')
	// The address is known only once a server runs, so this is a function, and so are the answers
	// in `cases`, which are built after `start`.
	const linked = () => ({ url: `${vendor.url}/files/picture` })
	const list = (...data: object[]) => ({ body: { data } })
	const page = new TextEncoder().encode(' <html> ')
	// A string is the complete error message, an object the complete result. A download that
	// breaks off or meets a 502 is tried again, while a 403 or 404 ends it. An empty first entry
	// fails the order even if a picture follows, but an empty entry after a picture is left out.
	const cases: [VendorType, () => VendorAnswer[], object | string][] = [
		['openai', () => [list({ b64_json }, linked(), {})], { ...png, more: [png] }],
		['openai', () => [list(linked())], png],
		['doubao', () => [list(linked())], png],
		['openai', () => [list(linked()), { hangUp: 'midway', body: PICTURE.png }, { status: 502 }], png],
		['openai', () => [{ hangUp: 'midway', body: {} }], 'The answer broke off: other side closed'],
		['openai', () => [{ body: { error: 'Too dark' } }], 'Too dark'],
		['openai', () => [list({}, { b64_json })], 'OpenAI images/generations returned no b64_json or url'],
		['openai', () => [list()], 'OpenAI images/generations returned no data'],
		['openai', () => [{ status: 502, body: page }], 'OpenAI image HTTP 502'],
		['openai', () => [list(linked()), { status: 403 }], 'OpenAI image result download failed (HTTP 403)'],
		['doubao', () => [{ status: 503, body: page }], 'Doubao image HTTP 503: <html>'],
		['doubao', () => [{ body: { error: { message: 'Too dark' } } }], 'Too dark'],
		['doubao', () => [list({ error: {} })], 'Doubao image returned neither b64_json nor url'],
		['doubao', () => [list(linked()), { status: 404 }], 'Doubao result download failed (HTTP 404)'],
		[
			'gemini',
			() => [{ body: { candidates: [{ content: { parts: [{ text: 'I may not' }] } }] } }],
			'No image returned. Model said: I may not',
		],
		['gemini', () => [{ body: {} }], 'No image in Gemini response'],
		['fal', () => [{ status: 422, body: page }], 'fal image generation failed (422):  <html> '],
		['fal', () => [{ body: { images: [{ url: '' }] } }], 'fal returned empty image results'],
		['fal', () => [{ body: { images: [linked()] } }, { status: 410 }], 'fal image download failed (410)'],
		['minimax', () => [{ status: 400 }], 'MiniMax image generation HTTP 400'],
		[
			'minimax',
			() => [{ body: { base_resp: { status_code: 1026 } } }],
			'MiniMax image generation failed: status_code 1026',
		],
		['minimax', () => [{ body: { data: { image_base64: [] } } }], 'MiniMax image generation returned no image'],
	]
	test.each(cases)('%s: %s', async (type, answers, expected) => {
		const { generate } = await start(type)
		vendor.answerNext(...answers())
		const result = generate(REQUEST)
		// Wrapped in an Error, the text has to equal the whole message; a bare string would match
		// a part of it.
		if (typeof expected === 'string') await expect(result).rejects.toThrow(new Error(expected))
		else expect(await result).toEqual(expected)
	})
})

test.each<[VendorType, Partial<ProviderContext>, string]>([
	['doubao', { baseURL: undefined }, 'Doubao image provider requires an apiHost (baseURL)'],
	['minimax', { baseURL: undefined }, 'MiniMax image provider requires an apiHost (baseURL)'],
	['fal', { apiKey: '' }, 'fal image provider requires an API key'],
])('%s says what its provider lacks: %j', async (type, context, message) => {
	// The adapter is created inside `start`, so its complaint arrives as a rejection of `start`,
	// before any order.
	await expect(start(type, context)).rejects.toThrow(message)
})
