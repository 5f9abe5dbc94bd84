/*
 * Checks how the Agnes adapters turn requests for films and pictures into orders, which requests
 * they refuse by themselves, and how they read the vendor's answers. Tests that need a server call
 * start, which keeps it in the shared variable vendor and returns the context that an adapter is
 * built from. The adapter then talks to this server, and the test looks at its result, its error
 * or the list vendor.requests. Answers given to answerNext replace the server's own, so they have
 * to be queued before the call that is to receive them.
 */
import { afterEach, expect, test } from 'vitest'
import { type ImageRequest, imageAdapterFor, repeatSingles, type VideoRequest, videoAdapterFor } from '#ai'
import { findAgnesVideoUrl } from '../../packages/ai/agnes/video'
import { agnesFilms, agnesImages } from '../app/vendors/agnes'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type Vendor, type VendorApi } from '../app/vendors/startVendor'
import { FILM, GIVEN, JPEG, JPEG_URL, LAST_URL, makeFilm, PNG, PNG_URL, USUAL } from './makeFilm'

let vendor: Vendor
// The question mark is needed when the test of findAgnesVideoUrl runs alone, because it starts no
// server. In a full run, vendor still holds the server of an earlier test then, so close is called
// on it again.
afterEach(() => vendor?.close())

const [FULL, FLASH] = ['agnes-video-2.5', 'agnes-video-2.5-flash']
const options = { apiKey: 'right', runningPolls: 1, film: FILM }
/**
 * The server takes only the key "right" from options, so another apiKey brings about a refusal.
 * Picture tests pass agnesImages instead of the default film API.
 */
async function start(api: VendorApi = agnesFilms(options), apiKey = 'right') {
	vendor = await startVendor(api)
	return { providerId: 'p', type: 'agnes', apiKey, baseURL: `${vendor.url}/v1/` }
}

/**
 * The order expected for a plain request. The rows below list only what differs from it, so an
 * empty object, as for 2K on the flash model, means that the wish changes nothing and 720P is
 * sent.
 */
const usual = { prompt: 'a cat', mode: 'text', seconds: '5', size: '720P', aspect_ratio: '16:9' }
/**
 * Expected when the prompt mentions none of its references: their tags are added after a blank
 * line. A prompt that already names one, even in small letters as in "<picture 2>", is sent
 * unchanged.
 */
const tagged = 'a cat\n\nReferences: <Picture 1>, <Picture 2>'
const images = [PNG_URL, JPEG_URL]

// Durations are brought into range and sent as text: 20 seconds become "12" and 2.4 become "4". A
// size in pixels such as 1080x1920 is turned into the name 1080P.
test.each<[string, Partial<VideoRequest>, order: object]>([
	[FULL, {}, usual],
	[FULL, { ratio: '9:16', size: '1080x1920', durationSec: 20 }, { seconds: '12', size: '1080P', aspect_ratio: '9:16' }],
	[FULL, { resolution: '2K', durationSec: 2.4 }, { seconds: '4', size: '2K' }],
	[FLASH, { resolution: '2K' }, {}],
	[FULL, GIVEN.frame, { mode: 'keyframe', first_frame: PNG_URL }],
	[FLASH, GIVEN.frames, { mode: 'keyframe', first_frame: PNG_URL, last_frame: LAST_URL }],
	[FULL, GIVEN.references, { mode: 'reference', images, prompt: tagged }],
	[
		FULL,
		{ ...GIVEN.references, referenceVideoUrls: ['https://a/1.mp4'], referenceAudioUrls: ['https://a/1.mp3'] },
		{
			...{ mode: 'reference', images, videos: [{ url: 'https://a/1.mp4' }], audios: ['https://a/1.mp3'] },
			prompt: `${tagged}, <Audio 1>, <Video 1>`,
		},
	],
	[
		FULL,
		{ ...GIVEN.references, prompt: 'as in <picture 2>' },
		{ mode: 'reference', images, prompt: 'as in <picture 2>' },
	],
])('%s, asked for %j, gets %j', async (model, asked, order) => {
	const context = await start()
	// The comparison is exact, so a field that is sent without being expected fails the test too.
	expect(await makeFilm(vendor, context, model, { ...USUAL, ...asked })).toEqual({ model, ...usual, ...order })
})

const lots = (count: number) => Array<string>(count).fill('https://a/1')
test.each<[string, Partial<VideoRequest>, string]>([
	[FULL, { referenceImages: [PNG], mode: 'flf' }, 'requires both first and last frame images'],
	[FULL, { mode: 'i2v' }, 'i2v requires a first frame image'],
	[FLASH, { referenceImages: Array(6).fill(JPEG) }, 'at most 5 reference images, 6 currently connected'],
	[FLASH, { referenceVideoUrls: lots(1) }, 'does not support reference videos'],
	[FULL, { referenceAudioUrls: lots(4) }, 'at most 3 reference audio(s), 4'],
	[FULL, { referenceVideoUrls: lots(2) }, 'at most 1 reference video, 2'],
])('%s is not asked for what it cannot make: %j', async (model, asked, refusal) => {
	const context = await start()
	await expect(videoAdapterFor(context, model).submit({ ...USUAL, ...asked })).rejects.toThrow(refusal)
	// An empty list shows that the adapter itself refused, before it sent anything.
	expect(vendor.requests).toEqual([])
})

test('a full queue has taken no order, and nothing is ordered twice', async () => {
	const refusal = 'Agnes-AI video generation upstream error (HTTP 401): invalid api key'
	const stranger = videoAdapterFor(await start(undefined, 'wrong'), FULL)
	await expect(stranger.submit(USUAL)).rejects.toMatchObject({ kind: 'wrongKey', message: refusal })
	// The next start overwrites vendor, and afterEach closes only the server it finds there, so
	// this one is closed by hand.
	vendor.close()

	const context = await start()
	const adapter = videoAdapterFor(context, FULL)
	vendor.answerNext({ status: 503, body: { error: { code: 'video_queue_full', message: 'Busy' } } })
	await expect(adapter.submit(USUAL)).rejects.toMatchObject({ kind: 'busy' })
	// These serve the next three calls in turn. The bare 503 lacks the code video_queue_full and
	// so isn't reported as busy, the second breaks the connection, and the 429 goes to the picture
	// adapter.
	vendor.answerNext({ status: 503 }, { hangUp: true }, { status: 429 })
	await expect(adapter.submit(USUAL)).rejects.toMatchObject({ kind: undefined })
	await expect(adapter.submit(USUAL)).rejects.toThrow(/ failed \(POST http.*\): other side closed$/)
	const painter = imageAdapterFor(context, 'agnes-image-2.5-flash')
	await expect(painter.generate({ prompt: 'a cat', mode: 't2i' })).rejects.toMatchObject({ kind: 'busy' })
	// Four calls were made to this server, so a fifth request would mean that an order was
	// repeated after an error.
	expect(vendor.requests).toHaveLength(4)
})

// Only the 404 marks the task as lost. A completed task without an address counts as a passing
// error, not as a failed film.
test.each([
	[{ body: { status: 'failed', error: { message: 'Too dark' } } }, { status: 'failed', message: 'Too dark' }],
	[{ status: 404 }, { status: 'failed', message: 'Agnes-AI polling failed (HTTP 404)', task: 'lost' }],
	[
		{ body: { status: 'completed', url: '' } },
		{
			status: 'transient_error',
			message:
				'Agnes-AI task completed but returned no video URL. keys: [status, url]; response: {"status":"completed","url":""}',
		},
	],
])('asked after a task it answers %j', async (answer, expected) => {
	const adapter = videoAdapterFor(await start(), FULL)
	vendor.answerNext(answer)
	expect(await adapter.poll('film')).toEqual(expected)
})

// The address in data.url wins over a link that ends in .mp4. Failing that, a web address is taken
// whose path ends in .mp4, in capitals or with a query too, but neither "b.mp4.jpg" nor a note
// that merely mentions a film.
test.each([
	[{ remixed_from_video_id: 'film-0', data: { url: 'https://a/data' }, link: 'https://a/b.mp4' }, 'https://a/data'],
	[{ cover: 'https://a/b.mp4.jpg', link: 'HTTPS://a/b.MP4?key=1' }, 'HTTPS://a/b.MP4?key=1'],
	[{ cover: 'https://a/b.jpg', note: 'see b.mp4' }, undefined],
])('the film of %j is found', (answer, url) => {
	expect(findAgnesVideoUrl(answer)).toBe(url)
})

const cat: ImageRequest = { prompt: 'a cat', mode: 't2i', ratio: '16:9' }
const after: Partial<ImageRequest> = {
	mode: 'i2i',
	refImages: [PNG, JPEG],
	refImageUrls: [undefined, 'https://a/2.jpg'],
}
// The ratio 1920x800 is 2.4 to 1 and gets 1512x648, which is 21:9. One reference is sent as a
// string and several as a list, and a reference's own address is preferred to its bytes.
test.each<[string, Partial<ImageRequest>, size: string, image?: string | string[]]>([
	['agnes-image-2.5-flash', {}, '1280x720'],
	['agnes-image-2.5-flash', { ratio: '2:3', resolution: '4K' }, '3328x4992'],
	['agnes-image-2.5-flash', { ratio: '1920x800' }, '1512x648'],
	['agnes-image-2.1-flash', { resolution: '2K' }, '1280x720'],
	// The size is sent even if the user has chosen none, because the prompt bar shows this one.
	['agnes-image-2.5-flash', after, '1280x720', [PNG_URL, 'https://a/2.jpg']],
	['agnes-image-2.5-flash', { mode: 'i2i', refImages: [PNG], chosenRatio: '3:4', ratio: '3:4' }, '864x1152', PNG_URL],
])('%s, asked for %j, draws %s', async (model, asked, size, image) => {
	const context = await start(agnesImages(options))
	await imageAdapterFor(context, model).generate({ ...cat, ...asked })
	const extra_body = { response_format: 'b64_json', ...(image && { image }) }
	expect(vendor.requests[0]!.body).toEqual({ model, prompt: 'a cat', size, extra_body })
})

test.each([false, true])('pictures come as many as are asked for, as links or not: %s', async (linksOnly) => {
	const context = await start(agnesImages({ ...options, picture: PICTURE.webp, linksOnly }))
	const { generate } = repeatSingles(imageAdapterFor(context, 'agnes-image-2.5-flash'))
	const webp = { bytes: PICTURE.webp, mimeType: 'image/webp' }
	expect(await generate({ ...cat, n: 2 })).toMatchObject({ ...webp, more: [webp] })
	// Two pictures take two orders. Only POST requests are counted, because a picture that comes
	// as a link has to be downloaded as well.
	expect(vendor.requests.filter(({ method }) => method === 'POST')).toHaveLength(2)
	vendor.answerNext({ body: { data: [{}] } })
	await expect(generate(cat)).rejects.toThrow('Agnes-AI image generation returned no b64_json or url')
})
