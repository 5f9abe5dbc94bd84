/*
 * Sends orders for pictures, films and texts through the Gemini adapters to a server that answers
 * for both the content and the film API, and compares the requests that arrive, the results, the
 * costs and the errors. `start` fills the shared `vendor` but returns just the provider's context,
 * so each test picks the adapter and the model itself. A test that needs a second server closes
 * the first before calling `start` again, because the hook closes just the latest one. Replies
 * queued with `answerNext` are used up in order, and after them the server's own replies return.
 */
import { afterEach, describe, expect, onTestFinished, test } from 'vitest'
import {
	type ImageRequest,
	imageAdapterFor,
	type ProviderContext,
	repeatSingles,
	TemporaryError,
	textAdapterFor,
	type VideoRequest,
	videoAdapterFor,
} from '#ai'
import { geminiContent } from '../app/vendors/geminiContent'
import { geminiFilms } from '../app/vendors/geminiFilms'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

const apiKey = 'right'
const VIDEO = Uint8Array.of(7, 7, 7)
const JPEG = Uint8Array.of(0xff, 0xd8, 0xff)
const IMAGE_MODEL = 'gemini-nano-banana-3'
const FILM_MODEL = 'gemini-omni-1.2-flash'

let vendor: Vendor
// The film test closes its last server itself, so `close` has to bear a second call.
afterEach(() => vendor.close())

/**
 * `sendsFilm` is a setting of the server and is split off here to keep it out of the provider's
 * context.
 */
async function start({ sendsFilm = false, ...context }: Partial<ProviderContext> & { sendsFilm?: boolean } = {}) {
	vendor = await startVendor(
		geminiContent({ apiKey }),
		geminiFilms({ apiKey, runningPolls: 1, video: VIDEO, sendsFilm }),
	)
	return { providerId: 'g', type: 'gemini', apiKey, baseURL: `${vendor.url}/v1beta`, ...context }
}
/**
 * The code appears twice, as the HTTP status and inside the body, and the two have to agree.
 */
const refusal = (code: number, message: string, status = '') => ({
	status: code,
	body: { error: { code, message, status } },
})

describe('pictures', () => {
	const REQUEST: ImageRequest = { prompt: 'a cat', mode: 't2i' }
	const png = { bytes: PICTURE.png, mimeType: 'image/png' }
	const refImages = [JPEG, PICTURE.png]

	// `arrived` is the whole imageConfig, so a field that is sent without need fails the row. The
	// older model gets 16:9 for 2:1 and 4K for 8K, while the other takes 8K as it is. With
	// references, a ratio is sent only if somebody chose it.
	test.each<[model: string, asked: Partial<ImageRequest>, arrived: object, costUsd: number]>([
		[IMAGE_MODEL, {}, {}, 0.0366],
		[IMAGE_MODEL, { ratio: '16:9', resolution: '2K' }, { aspectRatio: '16:9', imageSize: '2K' }, 0.0534],
		[IMAGE_MODEL, { ratio: '1:8', resolution: '8K' }, { aspectRatio: '1:8', imageSize: '8K' }, 0.343],
		['gemini-nano-banana-2.1', { ratio: '2:1', resolution: '8K' }, { aspectRatio: '16:9', imageSize: '4K' }, 0.116],
		[IMAGE_MODEL, { refImages, ratio: '9:16' }, {}, 0.0366],
		[IMAGE_MODEL, { refImages, ratio: '9:16', chosenRatio: '9:16' }, { aspectRatio: '9:16' }, 0.0366],
	])('%s makes one of %j', async (model, asked, arrived, costUsd) => {
		const { generate } = imageAdapterFor(await start(), model)
		const { costUsd: cost, ...picture } = await generate({ ...REQUEST, ...asked })
		expect(picture).toEqual(png)
		expect(cost).toBeCloseTo(costUsd, 6)
		// Comparing the full list also proves that a single request was made.
		const sent = vendor.requests.map(({ path, body }) => [path, body.generationConfig.imageConfig])
		expect(sent).toEqual([[`/v1beta/models/${model}:generateContent`, arrived]])
	})

	test('are ordered one by one, and none is ordered again', async () => {
		const { generate } = repeatSingles(imageAdapterFor(await start(), IMAGE_MODEL))
		vendor.answerNext({ status: 503 })
		// Four orders for n = 4, of which the first fails with 503: three pictures remain, one as
		// the result and two in `more`, and no fifth order makes up for the loss.
		expect(await generate({ ...REQUEST, n: 4 })).toMatchObject({ ...png, more: [png, png] })
		expect(vendor.requests).toHaveLength(4)
	})

	test('more references than it takes are not sent', async () => {
		const { generate } = imageAdapterFor(await start(), IMAGE_MODEL)
		const many = Array<Uint8Array>(15).fill(JPEG)
		await expect(generate({ ...REQUEST, refImages: many })).rejects.toThrow(/at most 14 .* 15 currently connected/)
		expect(vendor.requests).toEqual([])
	})

	// The text stops before the number, because the number decides: with a limit of 0 the account
	// can't be used at all, with 10 the same words mean waiting 17.3 seconds, or 17,300 ms.
	const QUOTA = 'You exceeded your current quota. Quota exceeded for metric: free_tier_requests, limit:'
	const words = (finishReason: string, ...parts: object[]) => ({
		body: { candidates: [{ content: { parts }, finishReason }] },
	})
	// A row without a kind expects it to be undefined. The 404 with an HTML page is such a row:
	// without the API's own message it must not count as a model that is gone. In the row with two
	// texts, the part marked as a thought is left out of the message.
	test.each<[VendorAnswer, message: string | RegExp, kind?: string, retryAfterMs?: number]>([
		[
			refusal(429, `${QUOTA} 0 Please retry in 17.3s.`),
			/^This Gemini key has no paid plan, .*aistudio/,
			'accountEmpty',
		],
		[refusal(402, 'Your prepayment credits are depleted.'), /^The Gemini account has no credit left/, 'accountEmpty'],
		[refusal(429, `${QUOTA} 10 Please retry in 17.3s.`), /^You exceeded/, 'busy', 17_300],
		[refusal(404, 'This model models/x is no longer available to new users.', 'NOT_FOUND'), /^This model/, 'gone'],
		[refusal(404, 'models/x is not found for API version v1beta', 'NOT_FOUND'), /^models/, 'gone'],
		[refusal(400, 'This model only supports Interactions API.'), /^This model/],
		[{ status: 404, body: new TextEncoder().encode('<html>') }, 'Gemini HTTP 404'],
		[words('IMAGE_SAFETY', { text: 'I may not' }), 'Blocked by Gemini: IMAGE_SAFETY', 'contentRefused'],
		[words('STOP', { text: 'Hm', thought: true }, { text: 'I may not' }), 'No image returned. Model said: I may not'],
		[{ body: {} }, 'No image in Gemini response'],
	])('%j tells people why there is none', async (answer, message, kind, retryAfterMs) => {
		const { generate } = imageAdapterFor(await start(), IMAGE_MODEL)
		vendor.answerNext(answer)
		const error = await generate(REQUEST).catch((error) => error)
		expect(error.message).toMatch(message)
		expect([error.kind, error.retryAfterMs]).toEqual([kind, retryAfterMs])
	})
})

describe('films', () => {
	// Checks the kind and type of an image but not its data.
	const image = (mime_type: string) => expect.objectContaining({ type: 'image', mime_type })
	const text = (words: string) => ({ type: 'text', text: words })
	// With a last frame the adapter adds this sentence to the prompt, since the images arrive as a
	// plain list that doesn't say which is which.
	const LAST = 'a cat\nStart with the first image and end with the second.'
	const bytes = PICTURE.png
	// The format is the ratio, the resolution and the length as sent. Lengths are brought into
	// range: 20 seconds become 15, 2 become 3, and 15 become 10 in the 360p row. The cost follows
	// the length that was sent, not the one asked for: 4k costs 3.135 for 15 seconds and 0.627 for
	// 3, which is 0.209 a second in both rows.
	const cases: [asked: Partial<VideoRequest>, input: unknown, format: string, task: string, costUsd: number][] = [
		[{}, 'a cat', '16:9 720p 5s', 'text_to_video', 0.3475],
		[{ ratio: '3:4', resolution: '4K', durationSec: 20 }, 'a cat', '9:16 4k 15s', 'text_to_video', 3.135],
		[{ size: '1920x1080', durationSec: 2 }, 'a cat', '16:9 1080p 3s', 'text_to_video', 0.312],
		[{ size: '3840x2160', durationSec: 3 }, 'a cat', '16:9 4k 3s', 'text_to_video', 0.627],
		[{ firstFrameImage: bytes }, [image('image/png'), text('a cat')], '16:9 720p 5s', 'image_to_video', 0.3475],
		[
			{ firstFrameImage: bytes, lastFrameImage: JPEG, resolution: '360P', durationSec: 15 },
			[image('image/png'), image('image/jpeg'), text(LAST)],
			'16:9 360p 10s',
			'image_to_video',
			0.23,
		],
		[
			{ mode: 'mref', referenceImages: [JPEG] },
			[image('image/jpeg'), text('a cat')],
			'16:9 720p 5s',
			'reference_to_video',
			0.3475,
		],
	]
	test.each(cases)('are made of %j', async (asked, input, format, task, costUsd) => {
		// The film arrives either inside the answer or as a file to download, and both ways have
		// to give the same result. Every round needs a server of its own, so that requests[0] is
		// the order.
		for (const sendsFilm of [false, true]) {
			const adapter = videoAdapterFor(await start({ sendsFilm }), FILM_MODEL)
			const { vendorTaskId } = await adapter.submit({ prompt: 'a cat', ...asked })
			const { body } = vendor.requests[0]!
			expect(body).toMatchObject({ model: FILM_MODEL, input, generation_config: { video_config: { task } } })
			const { aspect_ratio, resolution, duration } = body.response_format
			expect(`${aspect_ratio} ${resolution} ${duration}`).toBe(format)

			expect(await adapter.poll(vendorTaskId)).toEqual({ status: 'running' })
			expect(await adapter.poll(vendorTaskId)).toEqual({ status: 'succeeded' })
			// The file isn't there yet when the vendor reports the film as finished.
			if (!sendsFilm) await expect(adapter.fetchResult(vendorTaskId)).rejects.toThrow(TemporaryError)
			// When the film is a file, this is the second try with the same task id; the failed
			// first try must not have spoiled it.
			const { costUsd: cost, ...film } = await adapter.fetchResult(vendorTaskId)
			expect(film).toEqual({ bytes: VIDEO, mimeType: 'video/mp4' })
			// Two digits allow a difference of less than half a cent.
			expect(cost).toBeCloseTo(costUsd, 2)
			vendor.close()
		}
	})

	const interaction = (status: string, ...content: object[]) => ({
		body: { status, steps: [{ type: 'model_output', content }] },
	})
	// A finished task without a film has failed for good, whereas a 503 says nothing about the
	// task. The field `task` separates an id that the API doesn't know (404, lost) from one that
	// it didn't look up because of the key (400, unseen).
	test.each<[VendorAnswer, object]>([
		[interaction('queued'), { status: 'running' }],
		[interaction('completed'), { status: 'failed', message: 'Gemini result missing video' }],
		[
			interaction('completed', { type: 'text', text: 'I may not' }),
			{ status: 'failed', message: 'No film returned. Model said: I may not' },
		],
		[interaction('budget_exceeded'), { status: 'failed', message: 'Gemini status "budget_exceeded"' }],
		[{ body: { status: 'failed', error: { message: 'Too dark' } } }, { status: 'failed', message: 'Too dark' }],
		[{ status: 503 }, { status: 'transient_error', message: 'Gemini upstream busy (HTTP 503)' }],
		[{ status: 404 }, { status: 'failed', message: 'Gemini poll failed (HTTP 404)', task: 'lost' }],
		[refusal(400, 'API key not valid.'), { status: 'failed', message: expect.any(String), task: 'unseen' }],
	])('asked after one, it answers %j', async (answer, expected) => {
		const adapter = videoAdapterFor(await start(), FILM_MODEL)
		vendor.answerNext(answer)
		expect(await adapter.poll('film')).toEqual(expected)
	})

	test('an order that it refuses says what that means', async () => {
		const request: VideoRequest = { prompt: 'a cat' }
		// No answer is queued here, so it is the server itself that refuses the name of this
		// model.
		await expect(videoAdapterFor(await start(), 'veo-3.1-generate-preview').submit(request)).rejects.toMatchObject({
			message: expect.stringContaining('veo-3.1-generate-preview is not found'),
			kind: 'gone',
		})
		vendor.close()
		const adapter = videoAdapterFor(await start(), FILM_MODEL)
		vendor.answerNext(refusal(429, 'Quota exceeded, limit: 0'))
		await expect(adapter.submit(request)).rejects.toMatchObject({ kind: 'accountEmpty' })
	})

	test.each(['names', 'redirects to'])('the key stays with its API when that %s another host', async (how) => {
		const host = await startVendor(() => ({ body: VIDEO }))
		onTestFinished(host.close)
		const adapter = videoAdapterFor(await start({ headers: { 'x-team': 'team-7654' } }), FILM_MODEL)
		const film = (url: string) => interaction('completed', { type: 'video', uri: `${url}/film?signature=1` })
		// Either the answer names a file on the other host, or it names one on the vendor's own
		// server, whose next reply is a redirect there. The second way needs two queued answers,
		// in this order.
		if (how === 'names') vendor.answerNext(film(host.url))
		else vendor.answerNext(film(vendor.url), { status: 302, headers: { location: `${host.url}/film` } })
		expect(await adapter.fetchResult('film')).toMatchObject({ bytes: VIDEO })
		// The vendor's own server still gets the key and the team's header. In the redirect case
		// this last request is the download itself, so the headers have to be dropped between the
		// two hosts.
		expect(vendor.requests.at(-1)?.headers).toMatchObject({ 'x-goog-api-key': apiKey, 'x-team': 'team-7654' })
		for (const header of ['x-goog-api-key', 'x-team']) expect(host.requests[0]?.headers).not.toHaveProperty(header)
	})
})

test.each([
	['gemini-3.8-flash', { thinkingLevel: 'low' }],
	['gemini-pro-latest', { thinkingLevel: 'low' }],
	['gemini-2.5-flash', { thinkingBudget: 0 }],
])('%s thinks as little as it can, and is asked once', async (model, thinkingConfig) => {
	const { generate } = textAdapterFor(await start(), model)
	expect(await generate({ prompt: 'hello', reasoning: 'off' })).toMatchObject({ text: 'You said: hello' })
	// The exact list shows that the setting fits the model at the first try: a budget of 0 for
	// 2.5, a low level for the others, including the name without a version.
	expect(vendor.requests.map(({ body }) => body.generationConfig)).toEqual([{ thinkingConfig }])
})
