import { afterEach, describe, expect, test } from 'vitest'
import { type ImageRequest, imageAdapterFor, type ProviderContext, recordOf } from '#ai'
import { agnesImages, minimaxImages, seedream } from '../app/vendors/imageVendors'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

const options = { apiKey: 'right' }
const VENDORS = {
	doubao: { api: seedream(options), path: '/api/v3/' },
	agnes: { api: agnesImages({ ...options, picture: PICTURE.webp }), path: '/v1/' },
	minimax: { api: minimaxImages(options), path: '/v1/' },
}
type VendorType = keyof typeof VENDORS

let vendor: Vendor
afterEach(() => vendor?.close())

async function start(type: VendorType, context: Partial<ProviderContext> = {}) {
	const { api, path } = VENDORS[type]
	vendor = await startVendor(api)
	const provider = { providerId: 'p1', type, apiKey: 'right', baseURL: vendor.url + path, ...context }
	return imageAdapterFor(provider, recordOf(type).defaults.Image!)
}
const REQUEST: ImageRequest = { prompt: 'a cat', mode: 't2i' }
const png = { bytes: PICTURE.png, mimeType: 'image/png' }
const webp = { bytes: PICTURE.webp, mimeType: 'image/webp' }

test.each<[VendorType, object]>([
	['doubao', { ...png, more: [png] }],
	['agnes', { ...webp, more: [webp] }],
	['minimax', { ...png, more: [png] }],
])('%s makes as many images as are asked for', async (type, both) => {
	const { generate } = await start(type)
	expect(await generate({ ...REQUEST, n: 2.7 })).toEqual(both)
	const { more: _, ...one } = both as { more?: object }
	for (const n of [undefined, 0, -3]) expect(await generate({ ...REQUEST, n })).toEqual(one)
})

describe('references', () => {
	const PNG_START = 'data:image/png;base64,'
	const request: ImageRequest = { ...REQUEST, mode: 'i2i', refImages: [Uint8Array.of(1), Uint8Array.of(2)] }
	const refImageUrls = ['https://a/1.png', undefined]
	const one = { ...request, refImages: [Uint8Array.of(1)], refImageUrls }

	test.each(['doubao', 'agnes'] as const)('go to %s by their address where they have one', async (type) => {
		const { generate } = await start(type)
		await generate({ ...request, refImageUrls })
		await generate(one)
		const sent = vendor.requests.map(({ body }) => body.image ?? body.extra_body.image)
		expect(sent).toEqual([['https://a/1.png', `${PNG_START}Ag==`], 'https://a/1.png'])
	})

	test('are more than MiniMax can take', async () => {
		const { generate } = await start('minimax')
		await expect(generate({ ...one, mode: 't2i' })).rejects.toThrow(
			'MiniMax image-01 only supports text-to-image (t2i)',
		)
		expect(vendor.requests).toEqual([])
	})
})

test.each<[VendorType, Record<string, string>]>([
	['agnes', { ' 16:9 ': '1280x720', '21:9': '1512x648', '5:4': '1024x1024', '800x600': '1024x1024', '': '1024x1024' }],
	[
		'minimax',
		{ '1920x1080': '16:9', '1080x1920': '9:16', '1024x1024': '1:1', '3:4': '3:4', '21:9': '1:1', '0x900': '1:1' },
	],
])('%s gets a shape that it knows', async (type, shapes) => {
	const { generate } = await start(type)
	for (const ratio of Object.keys(shapes)) await generate({ ...REQUEST, ratio })
	expect(vendor.requests.map(({ body }) => body.size ?? body.aspect_ratio)).toEqual(Object.values(shapes))
})

describe('answers', () => {
	const linked = () => ({ url: `${vendor.url}/files/picture` })
	const list = (...data: object[]) => ({ body: { data } })
	const page = new TextEncoder().encode(' <html> ')
	const cases: [VendorType, () => VendorAnswer[], object | string][] = [
		['doubao', () => [list(linked())], png],
		['doubao', () => [{ status: 503, body: page }], 'Doubao image HTTP 503: <html>'],
		['doubao', () => [{ body: { error: { message: 'Too dark' } } }], 'Too dark'],
		['doubao', () => [list({ error: {} })], 'Doubao image returned neither b64_json nor url'],
		['doubao', () => [list(linked()), { status: 404 }], 'Doubao result download failed (HTTP 404)'],
		['agnes', () => [{ status: 401, body: page }], 'Agnes-AI image generation HTTP 401: <html>'],
		['agnes', () => [list({})], 'Agnes-AI image generation returned no b64_json'],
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
		if (typeof expected === 'string') await expect(result).rejects.toThrow(new Error(expected))
		else expect(await result).toEqual(expected)
	})
})

test.each<[VendorType, Partial<ProviderContext>, string]>([
	['doubao', { baseURL: undefined }, 'Doubao image provider requires an apiHost (baseURL)'],
	['agnes', { baseURL: '' }, 'Agnes-AI image provider requires an apiHost (baseURL)'],
	['minimax', { baseURL: undefined }, 'MiniMax image provider requires an apiHost (baseURL)'],
])('%s says what its provider lacks: %j', async (type, context, message) => {
	await expect(start(type, context)).rejects.toThrow(message)
})
