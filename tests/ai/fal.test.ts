/*
 * Checks the fal picture adapter: the size and number of pictures it orders, the switch to an
 * editing model for references, and its errors. A test calls start, which sets the shared vendor
 * and returns an adapter for one model, and then compares the result of generate with
 * vendor.requests. Pictures come as links that the adapter downloads, so one call can lead to
 * several requests.
 */
import sharp from 'sharp'
import { afterEach, expect, test } from 'vitest'
import { type ImageRequest, imageAdapterFor, modelTaking, recordOf } from '#ai'
import { falImages } from '../app/vendors/falImages'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

let vendor: Vendor
afterEach(() => vendor.close())

const KLEIN = recordOf('fal').defaults.Image!
const KLEIN_EDIT = 'blackforestlabs/flux-3/klein/edit-image'
const REQUEST: ImageRequest = { prompt: 'a cat', mode: 't2i' }
const png = { bytes: PICTURE.png, mimeType: 'image/png' }

async function start(model = KLEIN) {
	vendor = await startVendor(falImages({ apiKey: 'right' }))
	return imageAdapterFor({ providerId: 'f', type: 'fal', apiKey: 'right', baseURL: vendor.url }, model)
}
const size = (width: number, height: number) => ({ image_size: { width, height } })

// All pictures of a request are ordered at once through num_images. The size follows ratio and
// resolution on KLEIN, for example 1152x2048 for 9:16 at 4K, but fal-ai/flux/dev gets 864x1152 for
// 3:4 although 2K is asked for.
test.each<[model: string, asked: Partial<ImageRequest>, arrived: object]>([
	[KLEIN, { ratio: '16:9' }, { ...size(1280, 720), num_images: 1, enable_prompt_expansion: false }],
	[KLEIN, { ratio: '9:16', resolution: '4K', n: 3 }, { ...size(1152, 2048), num_images: 3 }],
	[KLEIN, { ratio: '1:1', resolution: '2K' }, size(2048, 2048)],
	[KLEIN, { ratio: '3:2' }, size(1248, 832)],
	['fal-ai/flux/dev', { ratio: '3:4', resolution: '2K' }, size(864, 1152)],
])('%s makes pictures of %j', async (model, asked, arrived) => {
	const { generate } = await start(model)
	const { n = 1 } = asked
	const more = Array(n - 1).fill(png)
	// A single picture comes without more, and for n = 3 the list more holds the other two.
	expect(await generate({ ...REQUEST, ...asked })).toEqual(n > 1 ? { ...png, more } : png)
	expect(vendor.requests[0]).toMatchObject({ path: `/${model}`, body: { prompt: 'a cat', ...arrived } })
})

test.each([KLEIN, 'fal-ai/flux/dev'])(
	'%s leaves pictures to a model that takes them, which keeps their shape',
	async (model) => {
		const { generate } = await start(modelTaking('fal', model, 'references'))
		const background = 'red'
		// At 30 by 52 the ratio is 0.577, close to 9:16 with 0.5625. That is why 720x1280 is
		// expected below, although the request says 4:3.
		const upright = await sharp({ create: { width: 30, height: 52, channels: 3, background } })
			.webp()
			.toBuffer()
		const references: ImageRequest = {
			...REQUEST,
			refImages: [upright, PICTURE.png],
			refImageUrls: [undefined, 'https://a/b.png'],
		}
		// Only chosenRatio overrides the shape of the reference, so the second round gives a
		// square. The rounds run one after the other, which keeps the requests in a known order.
		for (const chosenRatio of [undefined, '1:1']) await generate({ ...references, ratio: '4:3', chosenRatio })
		const image_urls = [expect.stringMatching(/^data:image\/webp;base64,./), 'https://a/b.png']
		// Requests without a prompt are left out, so that only the orders are compared.
		expect(vendor.requests.flatMap(({ path, body }) => (body.prompt ? [{ path, ...body }] : []))).toMatchObject([
			{ path: `/${KLEIN_EDIT}`, image_urls, ...size(720, 1280) },
			{ path: `/${KLEIN_EDIT}`, image_urls, ...size(1024, 1024) },
		])
	},
)

const page = new TextEncoder().encode(' <html><p>Closed</p> ')
// A 404 means "gone" only if it comes with the vendor's own detail. The same status with a web
// page gets no kind, since it says nothing about the model.
test.each<[VendorAnswer[], message: string, kind?: string]>([
	[[{ status: 422, body: page }], 'fal image generation failed (422): Closed'],
	[[{ status: 404, body: page }], 'fal image generation failed (404): Closed'],
	[[{ status: 404, body: { detail: 'Not found' } }], 'fal image generation failed (404): Not found', 'gone'],
	[
		[{ status: 403, body: { detail: 'User is locked. Reason: Exhausted balance.' } }],
		'fal image generation failed (403): User is locked. Reason: Exhausted balance.',
		'accountEmpty',
	],
	[[{ body: { images: [{ url: '' }] } }], 'fal returned empty image results'],
	[[{ status: 503 }], 'fal image generation failed (503)'],
])('%j brings no picture, and is not asked again', async (answers, message, kind) => {
	const { generate } = await start()
	vendor.answerNext(...answers)
	const error = await generate(REQUEST).catch((error) => error)
	expect(error.message).toBe(message)
	expect(error.kind).toBe(kind)
	expect(vendor.requests).toHaveLength(1)
})

test('of four pictures three count when one can’t be fetched', async () => {
	const { generate } = await start()
	const images = Array(4).fill({ url: `${vendor.url}/files/picture` })
	// The first answer is the order's and the second refuses one download. The other three
	// downloads succeed, so the call returns them and counts one as lost.
	vendor.answerNext({ body: { images } }, { status: 403 })
	const failure = new Error('fal image download failed (403)')
	expect(await generate({ ...REQUEST, n: 4 })).toEqual({ ...png, more: [png, png], lost: 1, failure })
})

test('no more references are sent than it takes, and nothing without a key', async () => {
	const { generate } = await start(KLEIN_EDIT)
	const refImages = Array<Uint8Array>(11).fill(PICTURE.png)
	await expect(generate({ ...REQUEST, refImages })).rejects.toThrow(/at most 10 .* 11 currently/)
	expect(vendor.requests).toEqual([])
	const withoutKey = { providerId: 'f', type: 'fal', apiKey: '' }
	// The missing key is noticed while the adapter is built, so the call throws at once and has to
	// be wrapped in a function.
	expect(() => imageAdapterFor(withoutKey, KLEIN)).toThrow('fal image provider requires an API key')
})
