/*
 * Orders pictures and films through the MiniMax adapters from a test vendor that runs locally, and
 * checks both what is sent and what becomes of the answers. Each test calls `start`, which puts a
 * new vendor into the shared `vendor` variable and returns the provider context that an adapter is
 * built from. Answers queued with `answerNext` come before the vendor's usual ones, so they must
 * be queued before the call that should meet them. Afterwards `vendor.requests` shows what was
 * ordered and how often.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { type ImageRequest, imageAdapterFor, TemporaryError, type VideoRequest, videoAdapterFor } from '#ai'
import { minimaxImages } from '../app/vendors/minimaxImages'
import { minimaxVideo } from '../app/vendors/minimaxVideo'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'
import { FILM, GIVEN, JPEG_URL, LAST_URL, makeFilm, PNG, PNG_URL } from './makeFilm'

/**
 * Set by `start` and closed after each test, so a test that doesn't call `start` would have
 * nothing of its own to close.
 */
let vendor: Vendor
afterEach(() => vendor.close())

/**
 * The parameter changes just the key that the adapter sends. The vendor goes on expecting `right`,
 * so `start('wrong')` leads to a refused login.
 */
async function start(apiKey = 'right') {
	// `makeFilm` relies on both film settings: it expects one poll to say `running` before the
	// next says `succeeded`, and it compares the download with `FILM`.
	const options = { apiKey: 'right', runningPolls: 1, video: FILM }
	vendor = await startVendor(minimaxImages(options), minimaxVideo(options))
	return { providerId: 'p1', type: 'minimax', apiKey, baseURL: `${vendor.url}/v1` }
}

/**
 * Gives no HTTP status, so the adapter can recognise this refusal just by the code and text in
 * `base_resp`. `newRefusal` has a status and an `error` object instead.
 */
const oldRefusal = (status_code: number, status_msg = '') => ({ body: { base_resp: { status_code, status_msg } } })
const newRefusal = (status: number, message: string) => ({ status, body: { type: 'error', error: { message } } })

describe('pictures', () => {
	const png = { bytes: PICTURE.png, mimeType: 'image/png' }
	// Two pictures are wanted unless a row says otherwise, which is where the `n: 2` in the
	// expected bodies comes from.
	const cat: ImageRequest = { prompt: 'a cat', mode: 't2i', n: 2 }
	const redrawn: Partial<ImageRequest> = { mode: 'i2i', refImages: [PNG], ratio: '9:16' }
	const H3 = 'MiniMax-H3-Image'

	// The last column is the part of the body that matters for the row. A ratio given in pixels is
	// reduced: 1920x1080 is sent as 16:9. H3 falls back to an area of 1K if no resolution is
	// given, and for edits a `chosenRatio` of 1:1 wins over the `ratio` of 9:16.
	test.each<[string, Partial<ImageRequest>, string, object]>([
		['image-01', { ratio: '1920x1080' }, 'image_generation', { aspect_ratio: '16:9', n: 2 }],
		['image-01', { ratio: '21:9', resolution: '2K' }, 'image_generation', { aspect_ratio: '21:9' }],
		[H3, { ratio: '3:4', resolution: '4K' }, 'images/generations', { aspect_ratio: '3:4', area: '4K', n: 2 }],
		[H3, {}, 'images/generations', { area: '1K' }],
		[H3, redrawn, 'images/edits', { images: [{ image_url: PNG_URL }] }],
		[H3, { ...redrawn, chosenRatio: '1:1' }, 'images/edits', { aspect_ratio: '1:1' }],
	])('of %s for %j are asked for at %s: %j', async (model, request, path, sent) => {
		const { generate } = imageAdapterFor(await start(), model)
		// The first picture lies in the result itself and the second in `more`.
		expect(await generate({ ...cat, ...request })).toEqual({ ...png, more: [png] })
		expect(vendor.requests[0]).toMatchObject({ path: `/v1/${path}`, body: sent })
	})

	// The code alone doesn't settle the kind: 2013 means `gone` if the text says that the model
	// does not exist, but has no kind if the text is about the prompt.
	test.each<[string, VendorAnswer, object]>([
		['image-01', oldRefusal(1002, 'rate limit'), { kind: 'busy' }],
		['image-01', oldRefusal(1008, 'insufficient balance'), { kind: 'accountEmpty' }],
		['image-01', oldRefusal(2013, 'invalid params, model image-01 does not exist'), { kind: 'gone' }],
		['image-01', oldRefusal(2013, 'invalid params, prompt'), { kind: undefined }],
		['image-01', oldRefusal(1004, 'login fail: Please carry the API secret key'), { kind: 'wrongKey' }],
		['image-01', oldRefusal(1026), { message: 'MiniMax image generation failed (1026): unknown error' }],
		['image-01', { body: { data: { image_base64: [] } } }, { message: 'MiniMax image generation returned no image' }],
		['image-01', { status: 503 }, { message: 'MiniMax image generation HTTP 503' }],
		[H3, newRefusal(429, 'slow down'), { kind: 'busy' }],
		[H3, newRefusal(402, 'no money'), { kind: 'accountEmpty' }],
		[H3, newRefusal(400, `unknown model '${H3}' (2013)`), { kind: 'gone' }],
		[H3, { body: { data: [{ error: { message: 'Too dark' } }] } }, { message: 'Too dark' }],
		[H3, { hangUp: true }, { message: 'fetch failed: other side closed' }],
	])('of %s are not ordered twice after %j', async (model, answer, refusal) => {
		const { generate } = imageAdapterFor(await start(), model)
		vendor.answerNext(answer)
		await expect(generate(cat)).rejects.toMatchObject(refusal)
		// One request means that even a busy vendor or a broken connection leads to no second
		// order. After a hang-up nobody can tell whether the first order was taken, so repeating
		// it could produce the pictures twice.
		expect(vendor.requests).toHaveLength(1)
	})

	test('of which some are refused come without these', async () => {
		const { generate } = imageAdapterFor(await start(), H3)
		// The link leads back to the test vendor, which then serves the download as well.
		const url = `${vendor.url}/files/picture`
		vendor.answerNext({ body: { data: [{ error: { message: 'Too dark' } }, { url }] } })
		// `toEqual` would fail on a `more` list with entries, so the refused picture leaves no gap
		// behind. If the only picture is refused, as in the table above, the call fails with the
		// refusal's text.
		expect(await generate(cat)).toEqual(png)
	})
})

describe('films', () => {
	// The rows below are spread over this request, so a row has to name a setting to change it, or
	// set it to `undefined` to remove it.
	const rain: VideoRequest = { prompt: 'Rain', durationSec: 8, ratio: '9:16', resolution: '2K', audio: true }
	const { frame, frames, references } = GIVEN
	// Repeats one picture, since just the number counts: `many(10)` is one more than H3 takes.
	const many = (count: number) => ({ referenceImages: Array<Uint8Array>(count).fill(PNG) })
	const text = { type: 'text', text: 'Rain' }
	const picture = (role: string, url = PNG_URL) => ({ type: 'image_url', image_url: { url }, role })
	// An `apiKey` left out arrives in `start` as `undefined`, so the default there still applies.
	const startFilms = async (model: string, apiKey?: string) => videoAdapterFor(await start(apiKey), model)

	// Lengths and resolutions are fitted to what a model offers. H3 cuts 20 seconds to 15;
	// Hailuo-02 raises 5 to 6 and 8 to 10, and turns 720P into 768P and 2K into 1080P. A last
	// frame that has both bytes and a link is sent as the link.
	test.each<[string, Partial<VideoRequest>, object]>([
		['MiniMax-H3', {}, { content: [text], resolution: '2K', ratio: '9:16', duration: 8 }],
		['MiniMax-H3', { resolution: undefined, size: '720x1280', durationSec: 20 }, { resolution: '768P', duration: 15 }],
		['MiniMax-H3', frame, { content: [text, picture('first_frame')] }],
		['MiniMax-H3', frames, { content: [text, picture('first_frame'), picture('last_frame', LAST_URL)] }],
		[
			'MiniMax-H3',
			references,
			{ ratio: '9:16', content: [text, picture('reference_image'), picture('reference_image', JPEG_URL)] },
		],
		['MiniMax-Hailuo-02', { resolution: '720P' }, { prompt: 'Rain', duration: 10, resolution: '768P' }],
		[
			'MiniMax-Hailuo-02',
			{ ...frame, durationSec: 5 },
			{ first_frame_image: PNG_URL, duration: 6, resolution: '1080P' },
		],
		['MiniMax-Hailuo-02', { ...frames, durationSec: 6 }, { last_frame_image: LAST_URL }],
	])('of %s for %j are ordered as %j', async (model, request, sent) => {
		const context = await start()
		// `makeFilm` also polls and downloads, so each row takes a film all the way and not just
		// to the order.
		expect(await makeFilm(vendor, context, model, { ...rain, ...request })).toMatchObject(sent)
	})

	test.each<[string, Partial<VideoRequest>, string]>([
		['MiniMax-H3', many(10), 'at most 9 reference images, 10 currently connected'],
		['MiniMax-H3', { referenceAudioUrls: ['https://a/b.mp3'] }, 'at least 1 reference image'],
		['MiniMax-Hailuo-02', references, 'only 1 reference image per request. 2 currently connected'],
		['MiniMax-Hailuo-02', { mode: 'i2v' }, 'requires a first frame image'],
	])('of %s for %j are not ordered', async (model, request, refusal) => {
		const adapter = await startFilms(model)
		await expect(adapter.submit({ ...rain, ...request })).rejects.toThrow(refusal)
		// These requests are refused by the adapter itself, before anything reaches the vendor.
		expect(vendor.requests).toEqual([])
	})

	test('that can’t be had so small say what can', async () => {
		const adapter = await startFilms('MiniMax-H3')
		vendor.answerNext(newRefusal(400, 'invalid params, resolution (2013)'))
		// The advice names 768P although 720P was asked for, because the request is converted
		// first. The vendor's own words follow at the end.
		const advice = 'MiniMax-H3 does not make films in 768P here. Choose 2K: invalid params, resolution (2013)'
		await expect(adapter.submit({ ...rain, resolution: '720P' })).rejects.toThrow(advice)
	})

	test.each(['MiniMax-H3', 'MiniMax-Hailuo-02'])('of %s are never ordered twice', async (model) => {
		const adapter = await startFilms(model, 'wrong')
		await expect(adapter.submit({ ...rain, resolution: '768P' })).rejects.toThrow('login fail: invalid api key')
		vendor.answerNext({ hangUp: true })
		await expect(adapter.submit({ ...rain, resolution: '768P' })).rejects.toThrow(
			/^MiniMax submit failed \(POST http.*\): other side closed$/,
		)
		// Two submits, one request each. A repeat after the refused key or after the hang-up would
		// make it three.
		expect(vendor.requests).toHaveLength(2)
	})

	const transient = (message: string) => ({ status: 'transient_error', message })
	const failed = (message: string) => ({ status: 'failed', message })
	// `task` tells the caller more than the status does: `lost` stands beside answers that don't
	// know the task, `unseen` beside a refused key, which says nothing about the film.
	const lost = { ...failed('MiniMax poll failed (HTTP 400)'), task: 'lost' }
	const unseen = {
		...failed('MiniMax rejected the credentials (HTTP 401) — re-enter the API key'),
		task: 'unseen',
	}
	// H3 reports on a film inside `task`, while Hailuo-02 has `status` at the top of the body.
	const task = (task: object) => ({ body: { task } })
	// Trouble on the way and unreadable answers are transient, so that a film isn't given up while
	// it may still be in the making. Code 2013 from Hailuo-02 is transient too, yet marks the task
	// as `lost`.
	test.each<[string, VendorAnswer, object]>([
		['MiniMax-H3', { hangUp: true }, transient('Network error: fetch failed: other side closed')],
		['MiniMax-H3', { status: 502 }, transient('MiniMax upstream busy (HTTP 502)')],
		['MiniMax-H3', { status: 401 }, unseen],
		['MiniMax-H3', { status: 400 }, lost],
		['MiniMax-H3', task({ status: 'queued' }), { status: 'running' }],
		[
			'MiniMax-H3',
			task({ status: 'failed', error: { code: 1026, message: 'unsafe' } }),
			failed('MiniMax failed (1026): unsafe'),
		],
		['MiniMax-H3', task({ status: 'expired' }), failed('MiniMax reported expired')],
		['MiniMax-H3', { body: {} }, transient('Unknown MiniMax status')],
		['MiniMax-Hailuo-02', { hangUp: true }, transient('Network error: fetch failed: other side closed')],
		['MiniMax-Hailuo-02', { status: 502 }, transient('HTTP 502')],
		['MiniMax-Hailuo-02', { status: 401 }, unseen],
		['MiniMax-Hailuo-02', { status: 400 }, lost],
		['MiniMax-Hailuo-02', { body: { status: 'Fail', base_resp: { status_msg: 'unsafe' } } }, failed('unsafe')],
		['MiniMax-Hailuo-02', oldRefusal(2013, 'no task'), { ...transient('no task'), task: 'lost' }],
		['MiniMax-Hailuo-02', { body: Uint8Array.of(60) }, transient('Unknown MiniMax status')],
	])('of %s are asked after: %j', async (model, answer, expected) => {
		const adapter = await startFilms(model)
		vendor.answerNext(answer)
		expect(await adapter.poll('film')).toEqual(expected)
	})

	// The last column says whether asking again may help: `passes` stands for a `TemporaryError`,
	// `stays` for any other. Hailuo-02 needs two answers, first the `file_id` and then its
	// `download_url`, so the last row queues both.
	test.each<[string, VendorAnswer[], string, 'passes' | 'stays']>([
		['MiniMax-H3', [{ status: 502 }], 'MiniMax result query failed (HTTP 502)', 'passes'],
		['MiniMax-H3', [{ body: {} }], 'MiniMax result missing content.url', 'stays'],
		['MiniMax-Hailuo-02', [{ status: 502 }], 'MiniMax result query failed (HTTP 502)', 'passes'],
		['MiniMax-Hailuo-02', [oldRefusal(1002, 'busy')], 'busy', 'passes'],
		['MiniMax-Hailuo-02', [{ body: {} }], 'MiniMax result missing file_id', 'stays'],
		['MiniMax-Hailuo-02', [{ body: { file_id: 1 } }, { body: {} }], 'MiniMax result missing download_url', 'stays'],
	])('of %s are not there after all: %j', async (model, answers, message, trouble) => {
		const adapter = await startFilms(model)
		vendor.answerNext(...answers)
		// Turns the rejection into a value, so that text and class can both be checked. A download
		// that succeeds has no such `message` and fails the next line.
		const error = await adapter.fetchResult('film').catch((error) => error)
		expect(error.message).toContain(message)
		expect(error instanceof TemporaryError).toBe(trouble === 'passes')
	})
})
