/*
 * Checks the Doubao adapters: Seedream for pictures and Seedance for films. Both APIs run on one
 * test server, which start keeps in the shared vendor, and startImages and startFilms build an
 * adapter on top of it. The tests compare the bodies of orders with what was asked for, and feed
 * single answers through answerNext to see how errors are sorted. Counting vendor.requests shows
 * that a refused order isn't sent and that a failed one isn't repeated.
 */
import { afterEach, describe, expect, test } from 'vitest'
import {
	type ImageRequest,
	imageAdapterFor,
	recordOf,
	repeatSingles,
	TemporaryError,
	type VideoRequest,
	videoAdapterFor,
} from '#ai'
import { PICTURE } from '../app/vendors/pictures'
import { seedance } from '../app/vendors/seedance'
import { seedream } from '../app/vendors/seedream'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'
import { FILM, GIVEN, JPEG_URL, LAST_URL, makeFilm, PNG, PNG_URL } from './makeFilm'

/**
 * The names come from the record, so changing a default there also changes which model these tests
 * run. The expected sizes, limits and costs may then have to change as well.
 */
const { Image: IMAGE_MODEL = '', Video: FILM_MODEL = '' } = recordOf('doubao').defaults

let vendor: Vendor
afterEach(() => vendor.close())

async function start(apiKey = 'right') {
	// The server treats this model as not opened for the account, which has to be reported
	// differently from a model that doesn't exist.
	const closed = ['doubao-seedream-5-0-pro-260628']
	const apis = [seedream({ apiKey: 'right', closed }), seedance({ apiKey: 'right', runningPolls: 1, video: FILM })]
	vendor = await startVendor(...apis)
	return { providerId: 'p1', type: 'doubao', apiKey, baseURL: `${vendor.url}/api/v3/` }
}
const startImages = async (model = IMAGE_MODEL, apiKey?: string) => imageAdapterFor(await start(apiKey), model)
const startFilms = async (model = FILM_MODEL, apiKey?: string) => videoAdapterFor(await start(apiKey), model)

describe('pictures', () => {
	const png = { bytes: PICTURE.png, mimeType: 'image/png' }
	const cat: ImageRequest = { prompt: 'a cat', mode: 't2i' }
	// The ratio alone doesn't count when a picture is redrawn, so this is ordered as "1K" without
	// a shape. Only a chosenRatio leads to a size in pixels: 3:4 at 2K gives 1728x2304.
	const redrawn: Partial<ImageRequest> = { mode: 'i2i', refImages: [PNG], ratio: '9:16' }

	// Without a ratio the size is just a name, and with one it is given in pixels. Asking for 4K
	// at 21:9 gives 3024x1296, about 3.9 million pixels and so close to the 3.7 million of the 2K
	// row. One reference is sent as a string, several as a list.
	test.each<[Partial<ImageRequest>, object]>([
		[{}, { size: '1K' }],
		[{ ratio: '16:9' }, { size: '1280x720' }],
		[{ ratio: '9:16', resolution: '2K' }, { size: '1440x2560' }],
		[{ ratio: '2:3', resolution: '1.5K' }, { size: '1248x1872' }],
		[{ ratio: '21:9', resolution: '4K' }, { size: '3024x1296' }],
		[redrawn, { size: '1K', image: PNG_URL }],
		[
			{ ...redrawn, chosenRatio: '3:4', resolution: '2K' },
			{ size: '1728x2304', image: PNG_URL },
		],
		[
			{ ...redrawn, refImages: [PNG, PNG], refImageUrls: ['https://a/1.png', undefined] },
			{ image: ['https://a/1.png', PNG_URL] },
		],
	])('of %j are ordered as %j', async (request, sent) => {
		const { generate } = await startImages()
		expect(await generate({ ...cat, ...request })).toEqual(png)
		expect(vendor.requests[0]!.body).toMatchObject({ ...sent, watermark: false })
	})

	test('are ordered one by one', async () => {
		const { generate } = repeatSingles(await startImages())
		// This refusal uses up one of three orders. The two pictures that succeed are still
		// returned, one at the top level and one in more, with the error beside them as failure.
		vendor.answerNext({ body: { data: [{ error: { code: 'OutputImageSensitiveContentDetected' } }] } })
		expect(await generate({ ...cat, n: 3 })).toEqual({ ...png, more: [png], failure: expect.any(Error) })
		expect(vendor.requests).toHaveLength(3)
	})

	const list = (...data: object[]): VendorAnswer => ({ body: { data } })
	// A refusal can also hide in a successful HTTP answer, as an error inside the data list. Codes
	// decide the kind, even with an ending as in RateLimitExceeded.X, and a web page is reduced to
	// its text.
	test.each<[string, VendorAnswer[], object]>([
		['too many at once', [{ status: 429, body: { error: { code: 'RateLimitExceeded.X' } } }], { kind: 'busy' }],
		['no money', [{ status: 403, body: { error: { code: 'AccountOverdueError' } } }], { kind: 'accountEmpty' }],
		[
			'a word that it objects to',
			[{ status: 400, body: { error: { code: 'InputTextSensitiveContentDetected' } } }],
			{ kind: 'contentRefused' },
		],
		['a refused picture', [list({ error: { code: 'C', message: 'Too dark' } })], { message: 'Too dark' }],
		['nothing', [list({})], { message: 'Doubao image returned neither b64_json nor url' }],
		['a web page', [{ status: 502, body: Buffer.from('<html>Gone') }], { message: 'Doubao image HTTP 502: Gone' }],
	])('%s is told apart, and nothing is ordered twice', async (_what, answers, refusal) => {
		const { generate } = await startImages()
		vendor.answerNext(...answers)
		await expect(generate(cat)).rejects.toMatchObject(refusal)
		// Even "busy" leads to no second attempt within generate.
		expect(vendor.requests).toHaveLength(1)
	})

	test.each([
		['doubao-seedream-4-0-250828', { kind: 'gone', message: expect.stringContaining('does not exist') }],
		[
			'doubao-seedream-5-0-pro-260628',
			{ kind: 'closed', message: expect.stringMatching(/is not open to this account.*: Your account 21 has not/) },
		],
	])('%s can’t be had', async (model, refusal) => {
		await expect((await startImages(model)).generate(cat)).rejects.toMatchObject(refusal)
	})

	test('after more than ten others are not ordered', async () => {
		const { generate } = await startImages()
		await expect(generate({ ...cat, refImages: Array(11).fill(PNG) })).rejects.toThrow(
			'at most 10 reference images, 11',
		)
		// The eleventh reference is noticed before anything is sent.
		expect(vendor.requests).toEqual([])
	})
})

describe('films', () => {
	// The base of all film orders below. Each row overrides parts of it, and undefined in a row
	// takes a value away, so that the default of 5 seconds shows.
	const rain: VideoRequest = { prompt: 'Rain', durationSec: 8, ratio: '9:16', resolution: '1080P', audio: true }
	const { frame, frames, references } = GIVEN
	const many = (count: number) => ({ referenceImages: Array<Uint8Array>(count).fill(PNG) })
	const text = { type: 'text', text: 'Rain' }
	const picture = (role: string, url = PNG_URL) => ({ type: 'image_url', image_url: { url }, role })

	// The first column is a piece of the model's name, completed in the test. Limits differ: 60
	// seconds become 30 on "5", 20 become 15 on "0", and 3 become 4 on "5-flash", while "1.0"
	// keeps 2. A first frame makes the ratio "adaptive" on "5" but leaves 9:16 on "0" and "1.0".
	// When a video or sound is given as a reference too, the first frame is sent as a reference
	// picture.
	test.each<[string, Partial<VideoRequest>, object]>([
		['5', {}, { content: [text], ratio: '9:16', resolution: '1080p', duration: 8, generate_audio: true }],
		['5', { durationSec: 60, resolution: '4K' }, { duration: 30, resolution: '1080p' }],
		['5', { durationSec: undefined, resolution: undefined, size: '1280x720' }, { duration: 5, resolution: '720p' }],
		['5', frame, { ratio: 'adaptive', content: [text, picture('first_frame')] }],
		['5', frames, { content: [text, picture('first_frame'), picture('last_frame', LAST_URL)] }],
		[
			'5',
			references,
			{ ratio: '9:16', content: [text, picture('reference_image'), picture('reference_image', JPEG_URL)] },
		],
		[
			'5',
			{ ...frame, referenceVideoUrls: ['https://a/3.mp4'], referenceAudioUrls: ['https://a/4.mp3'] },
			{
				content: [
					...[text, picture('reference_image')],
					{ type: 'video_url', video_url: { url: 'https://a/3.mp4' }, role: 'reference_video' },
					{ type: 'audio_url', audio_url: { url: 'https://a/4.mp3' }, role: 'reference_audio' },
				],
			},
		],
		['5-flash', { durationSec: 3 }, { resolution: '720p', duration: 4 }],
		['0', { ...frame, resolution: '4K', durationSec: 20 }, { ratio: '9:16', resolution: '4k', duration: 15 }],
		['0-fast', many(9), { resolution: '720p' }],
		['1.0', { ...frame, durationSec: 2 }, { ratio: '9:16', duration: 2 }],
		['1.0', { ratio: 'adaptive' }, { ratio: '16:9' }],
	])('of Seedance %s for %j are ordered as %j', async (name, request, sent) => {
		const models = recordOf('doubao').models.map(({ id }) => id)
		const context = await start()
		// The final "-2" keeps "5" from finding the flash model, since an id that goes on with
		// "-flash" doesn't match "doubao-seedance-2-5-2".
		const beginning = name === '1.0' ? 'doubao-seedance-1-0-pro-' : `doubao-seedance-2-${name}-2`
		const model = models.find((id) => id.startsWith(beginning))!
		const order = await makeFilm(vendor, context, model, { ...rain, ...request })
		// Only the listed fields are compared, so a row can concentrate on what it is about.
		expect(order).toMatchObject({ ...sent, watermark: false })
	})

	test('cost what the vendor has counted', async () => {
		const adapter = await startFilms()
		const { vendorTaskId } = await adapter.submit({ ...rain, resolution: '720P', durationSec: 10 })
		await adapter.poll(vendorTaskId)
		// The cost is known only with the result, not when the film is ordered. The comparison
		// allows a difference of less than 0.005.
		expect((await adapter.fetchResult(vendorTaskId)).costUsd).toBeCloseTo(2.3)
	})

	// The first two rows lack a picture that their mode needs, and the others exceed a limit by
	// one.
	test.each<[Partial<VideoRequest>, string]>([
		[{ mode: 'i2v' }, 'requires a first frame image'],
		[{ mode: 'flf', lastFrameImage: PNG }, 'requires both first and last frame images'],
		[many(31), 'at most 30 reference images, 31 currently connected'],
		[{ referenceVideoUrls: Array(4).fill('https://a/b.mp4') }, 'at most 3 reference video, 4 currently connected'],
	])('of %j are not ordered', async (request, refusal) => {
		const adapter = await startFilms()
		await expect(adapter.submit({ ...rain, ...request })).rejects.toThrow(refusal)
		expect(vendor.requests).toEqual([])
	})

	test('are refused in the vendor’s words, and never ordered twice', async () => {
		const adapter = await startFilms(undefined, 'wrong')
		await expect(adapter.submit(rain)).rejects.toThrow(/^The API key in the request is missing or invalid\.$/)
		// The broken connection takes the place of the server's own answer, so the wrong key no
		// longer matters for the second order.
		vendor.answerNext({ hangUp: true })
		await expect(adapter.submit(rain)).rejects.toThrow(/^Seedance submit failed \(POST http.*\): other side closed$/)
		expect(vendor.requests).toHaveLength(2)
	})

	const transient = (message: string) => ({ status: 'transient_error', message })
	const failed = (message: string) => ({ status: 'failed', message })
	// A 429 only means that the question came too soon, so the film counts as running. A broken
	// connection, a 503 or an error without a status is transient, whereas a film that expired, or
	// succeeded without an address, has failed for good. Spaces around the vendor's reason are
	// removed.
	test.each<[VendorAnswer, object]>([
		[{ hangUp: true }, transient('Network error: fetch failed: other side closed')],
		[{ status: 429 }, { status: 'running' }],
		[{ status: 503 }, transient('Seedance upstream error (HTTP 503)')],
		[{ body: { error: { message: 'no route' } } }, transient('no route')],
		[{ body: { status: 'succeeded' } }, failed('Seedance succeeded but video_url missing')],
		[{ body: { status: 'expired', error: { code: 'Timeout' } } }, failed('Seedance timed out (Timeout)')],
		[{ body: { status: 'failed', error: { message: ' dark ' } } }, failed('Seedance failed: dark')],
	])('are asked after: %j', async (answer, expected) => {
		const adapter = await startFilms()
		vendor.answerNext(answer)
		expect(await adapter.poll('film')).toEqual(expected)
	})

	// The last column says whether trying again may help. Broken connections, even in the middle
	// of an answer, and a 500 give a TemporaryError, but an answer without an address doesn't.
	test.each<[VendorAnswer, string, 'passes' | 'stays']>([
		[{ hangUp: true }, 'fetch failed', 'passes'],
		[{ status: 500 }, 'Seedance fetchResult poll failed (HTTP 500)', 'passes'],
		[{ hangUp: 'midway', body: {} }, 'The answer broke off', 'passes'],
		[{ body: {} }, 'Seedance result missing video_url', 'stays'],
	])('are not there after all: %j', async (answer, message, trouble) => {
		const adapter = await startFilms()
		vendor.answerNext(answer)
		// Catching the error gives one value for both checks. If fetchResult succeeded, its result
		// would have no message and the next line would fail.
		const error = await adapter.fetchResult('film').catch((error) => error)
		expect(error.message).toContain(message)
		expect(error instanceof TemporaryError).toBe(trouble === 'passes')
	})
})
