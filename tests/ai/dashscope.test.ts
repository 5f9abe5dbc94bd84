/*
 * Checks the DashScope adapters for films, pictures and texts against a test server. The function
 * start sets the shared vendor and returns a context, from which a test builds the adapter it
 * needs. Film orders go through makeFilm and are compared with the expected input and parameters,
 * while the other tests call submit, poll, fetchResult or generate directly. Queued answers are
 * used up in order, so the order of the calls after answerNext matters.
 */
import { afterEach, expect, test } from 'vitest'
import { type ImageRequest, imageAdapterFor, textAdapterFor, type VideoRequest, videoAdapterFor } from '#ai'
import { dashscope } from '../app/vendors/dashscope'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type Vendor } from '../app/vendors/startVendor'
import { FILM, GIVEN, JPEG, JPEG_URL, LAST_URL, makeFilm, PNG, PNG_URL, USUAL } from './makeFilm'

let vendor: Vendor
afterEach(() => vendor?.close())

/**
 * The server answers for the models listed in gone as if they no longer existed. The path is
 * variable because a provider may be set up with either of two base URLs.
 */
async function start({ apiKey = 'right', path = '/api/v1', gone = [] as string[] } = {}) {
	vendor = await startVendor(dashscope({ apiKey: 'right', runningPolls: 1, film: FILM, gone }))
	return { providerId: 'p', type: 'dashscope', apiKey, baseURL: vendor.url + path }
}

const [T2V, I2V, R2V, WAN] = ['happyhorse-1.1-t2v', 'happyhorse-1.1-i2v', 'happyhorse-1.1-r2v', 'wan3.0-video']
/**
 * The ratio is left out here because not every model is sent one, so the rows that expect it add
 * it themselves.
 */
const usual = { resolution: '720P', duration: 5, watermark: false }
const first = { type: 'first_frame', url: PNG_URL }
const references = [PNG_URL, JPEG_URL].map((url) => ({ type: 'reference_image', url }))

// What is sent depends on the model. T2V cuts 40 seconds to 15 and drops the wish for audio, while
// WAN keeps 2 seconds and passes on audio: false. I2V gets no ratio even if 9:16 is asked for, and
// WAN gets "adaptive" when the film starts from a given frame. References come in the order
// pictures, videos, audios.
test.each<[string, Partial<VideoRequest>, input: object, parameters: object]>([
	[T2V, {}, {}, { ...usual, ratio: '16:9' }],
	[
		T2V,
		{ ratio: '4:5', size: '1080x1920', durationSec: 40, audio: true },
		{},
		{ ...usual, ratio: '4:5', resolution: '1080P', duration: 15 },
	],
	[I2V, { ...GIVEN.frame, ratio: '9:16' }, { media: [first] }, usual],
	[R2V, GIVEN.references, { media: references }, { ...usual, ratio: '16:9' }],
	[WAN, { audio: false, durationSec: 2 }, {}, { ...usual, ratio: '16:9', duration: 2, audio: false }],
	[WAN, GIVEN.frame, { media: [first] }, { ...usual, ratio: 'adaptive' }],
	[WAN, GIVEN.frames, { media: [first, { type: 'last_frame', url: LAST_URL }] }, { ...usual, ratio: 'adaptive' }],
	[
		WAN,
		{ ...GIVEN.references, referenceVideoUrls: ['https://a/1.mp4'], referenceAudioUrls: ['https://a/1.mp3'] },
		{
			media: [
				...references,
				{ type: 'reference_video', url: 'https://a/1.mp4' },
				{ type: 'reference_audio', url: 'https://a/1.mp3' },
			],
		},
		{ ...usual, ratio: '16:9' },
	],
	// The app has no record of these models. It only knows how they accept a picture.
	['wan2.7-i2v', GIVEN.frame, { media: [first] }, usual],
	['wan2.6-i2v', GIVEN.frame, { img_url: PNG_URL }, usual],
])('%s, asked for %j, gets %j and %j', async (model, asked, input, parameters) => {
	const context = await start()
	const order = await makeFilm(vendor, context, model, { ...USUAL, ...asked })
	// The match is exact, which proves that dropped wishes such as audio for T2V are really absent
	// from the order.
	expect(order).toEqual({ model, input: { prompt: 'a cat', ...input }, parameters })
})

// Sizes are written with a star, as in 2688*1536, and n is part of the order itself. With
// references, a size is sent only if the user has chosen a ratio, as the last row shows.
test.each<[Partial<ImageRequest>, parameters: object, images?: string[]]>([
	[
		{ ratio: '16:9', resolution: '2K', n: 2 },
		{ size: '2688*1536', n: 2 },
	],
	[{ ratio: '3:4' }, { size: '864*1152', n: 1 }],
	// No size is sent, because the picture gets the aspect ratio of its reference.
	[{ ratio: '3:4', mode: 'i2i', refImages: [PNG], refImageUrls: ['https://a/1.png'] }, { n: 1 }, ['https://a/1.png']],
	[{ ratio: '3:4', chosenRatio: '3:4', refImages: [PNG, JPEG] }, { size: '864*1152', n: 1 }, [PNG_URL, JPEG_URL]],
])('a picture, asked for with %j, gets %j', async (asked, parameters, images = []) => {
	const adapter = imageAdapterFor(await start(), 'qwen-image-3.0')
	// The first picture lies at the top level of the result and further ones in more. Joined into
	// one list, they can be compared in the same way for any n. Inside this test, first means that
	// picture and not the media entry above.
	const { more = [], ...first } = await adapter.generate({ prompt: 'a cat', mode: 't2i', ...asked })
	expect([first, ...more]).toEqual(Array(asked.n ?? 1).fill({ bytes: PICTURE.png, mimeType: 'image/png' }))
	expect(vendor.requests[0]!.body).toEqual({
		model: 'qwen-image-3.0',
		input: { messages: [{ role: 'user', content: [...images.map((image) => ({ image })), { text: 'a cat' }] }] },
		parameters: { ...parameters, watermark: false },
	})
})

// The adapters have to find the addresses for all three kinds of work from either base URL, with
// or without a slash at its end.
test.each(['/api/v1', '/compatible-mode/v1/'])('a provider at %s makes texts, pictures and films', async (path) => {
	const context = await start({ path })
	expect(await textAdapterFor(context, 'qwen-plus').generate({ prompt: 'hello' })).toMatchObject({
		text: 'You said: hello',
	})
	await imageAdapterFor(context, 'qwen-image-3.0').generate({ prompt: 'a cat', mode: 't2i' })
	await makeFilm(vendor, context, T2V, USUAL)
})

test('a refusal says why, and what it means for the order', async () => {
	const submit = (context: Awaited<ReturnType<typeof start>>) => videoAdapterFor(context, T2V).submit(USUAL)
	await expect(submit(await start({ apiKey: 'wrong' }))).rejects.toMatchObject({
		kind: 'wrongKey',
		message: 'DashScope submit failed (HTTP 401): Invalid API-key provided. (InvalidApiKey)',
	})
	const context = await start({ gone: [T2V] })
	await expect(submit(context)).rejects.toMatchObject({ kind: 'gone' })
	const said = (status: number, code: string) => ({ status, body: { code, message: 'No.' } })
	// The code in the body tells apart what the HTTP status alone would not: Arrearage comes with
	// a 400 and means an empty account, and Model.AccessDenied with a 403 means a closed model.
	vendor.answerNext(said(429, 'Throttling.RateQuota'), said(400, 'Arrearage'), said(403, 'Model.AccessDenied'))
	// Each submit is awaited before the next one, so the kinds meet their answers in the order in
	// which these were queued.
	for (const kind of ['busy', 'accountEmpty', 'closed']) await expect(submit(context)).rejects.toMatchObject({ kind })
	vendor.answerNext(said(429, 'Throttling'))
	const picture = imageAdapterFor(context, 'qwen-image-3.0').generate({ prompt: 'a cat', mode: 't2i' })
	await expect(picture).rejects.toMatchObject({ kind: 'busy', message: 'DashScope image HTTP 429: No.' })
	vendor.answerNext({ hangUp: true })
	await expect(submit(context)).rejects.toThrow(/^DashScope video submit failed \(POST http.*\): other side closed$/)
	// One request for the missing model, three in the loop, one for the picture and one for the
	// broken connection make six. A seventh would be a repeated order.
	expect(vendor.requests).toHaveLength(6)
})

const pictures = (count: number) => ({ referenceImages: Array<Uint8Array>(count).fill(PNG) })
const film = { referenceVideoUrls: ['https://a/1.mp4'] }
// The limits depend on the model: nine pictures for R2V, ten for WAN and one for wan2.6-i2v. Each
// row but those about missing pictures goes past what its model accepts.
test.each<[string, Partial<VideoRequest>, string]>([
	[T2V, GIVEN.frame, 'makes films from text only'],
	[I2V, { mode: 'i2v' }, 'DashScope happyhorse-1.1-i2v (i2v) requires a first-frame image'],
	[I2V, { firstFrameImage: PNG, lastFrameImage: JPEG }, 'cannot end on a given picture'],
	[R2V, pictures(10), 'at most 9 reference images, 10 currently connected'],
	[R2V, { ...GIVEN.references, ...film }, 'goes by pictures only'],
	[WAN, pictures(11), 'at most 10 reference images, 11 currently connected'],
	['wan2.6-i2v', pictures(2), 'at most 1 reference image(s), 2 currently connected'],
	['wan2.6-r2v', {}, 'requires at least 1 reference image'],
])('%s is not asked for what it cannot make: %j', async (model, asked, refusal) => {
	const context = await start()
	await expect(videoAdapterFor(context, model).submit({ ...USUAL, ...asked })).rejects.toThrow(refusal)
	// The refusal has to come before any request, so that nothing is ordered.
	expect(vendor.requests).toEqual([])
})

// Without a message, the code serves as the reason, and without a code, the status does. UNKNOWN
// isn't a failure but a passing error with the task marked as lost.
test.each([
	[
		{ task_status: 'FAILED', code: 'Unsafe' },
		{ status: 'failed', message: 'Unsafe' },
	],
	[{ task_status: 'CANCELED' }, { status: 'failed', message: 'DashScope reported CANCELED' }],
	[{ task_status: 'UNKNOWN' }, { status: 'transient_error', message: 'Unknown DashScope status', task: 'lost' }],
])('asked after a task it answers %j', async (output, expected) => {
	const adapter = videoAdapterFor(await start(), T2V)
	vendor.answerNext({ body: { output } })
	expect(await adapter.poll('film')).toEqual(expected)
})

test('a task that has succeeded without a film says so', async () => {
	const adapter = videoAdapterFor(await start(), T2V)
	// An empty answer has neither a status nor an address, hence "unknown" in the message.
	vendor.answerNext({ body: {} })
	await expect(adapter.fetchResult('film')).rejects.toMatchObject({
		message: 'DashScope task succeeded but video_url missing (status=unknown)',
	})
})
