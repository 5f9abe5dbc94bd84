import { afterEach, expect, test } from 'vitest'
import { imageAdapterFor, repeatSingles, textAdapterFor, type VideoRequest, videoAdapterFor } from '#ai'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type Vendor } from '../app/vendors/startVendor'
import { zhipu } from '../app/vendors/zhipu'
import { FILM, GIVEN, LAST_URL, makeFilm, PNG, PNG_URL, USUAL } from './makeFilm'

let vendor: Vendor
afterEach(() => vendor?.close())

const MODEL = 'cogvideox-3'
async function start({ apiKey = 'right', gone = [] as string[] } = {}) {
	vendor = await startVendor(zhipu({ apiKey: 'right', runningPolls: 1, film: FILM, gone }))
	return { providerId: 'p', type: 'zhipu', apiKey, baseURL: `${vendor.url}/api/paas/v4` }
}

// 8 seconds become 10, and 1:1 stays at 1024x1024 even when 4K is asked for. The cat emoji takes
// two UTF-16 units, which makes that prompt 513 long; it is cut to 511, so that no half of the
// pair is sent. One frame goes out as a string, two as an array, and neither order has a size.
test.each<[Partial<VideoRequest>, order: object]>([
	[{}, { size: '1280x720', duration: 5 }],
	[
		{ ratio: '9:16', size: '1080x1920', durationSec: 8, audio: true },
		{ size: '1080x1920', duration: 10, with_audio: true },
	],
	[
		{ resolution: '1080P', audio: false },
		{ size: '1920x1080', duration: 5, with_audio: false },
	],
	[{ resolution: '4K' }, { size: '3840x2160', duration: 5 }],
	[{ ratio: '9:16' }, { size: '720x1280', duration: 5 }],
	[
		{ ratio: '1:1', resolution: '4K' },
		{ size: '1024x1024', duration: 5 },
	],
	[{ ratio: '17:9' }, { size: '2048x1080', duration: 5 }],
	[{ prompt: `${'x'.repeat(511)}🐈` }, { prompt: 'x'.repeat(511), size: '1280x720', duration: 5 }],
	[GIVEN.frame, { image_url: PNG_URL, duration: 5 }],
	[GIVEN.frames, { image_url: [PNG_URL, LAST_URL], duration: 5 }],
])('asked for %j it gets %j', async (asked, order) => {
	const context = await start()
	// `toEqual` also fails on fields that aren't listed, so `with_audio` may appear only where
	// sound was chosen or refused. `order` comes last to let the shortened prompt replace the
	// usual one.
	expect(await makeFilm(vendor, context, MODEL, { ...USUAL, ...asked })).toEqual({
		model: MODEL,
		prompt: 'a cat',
		...order,
	})
})

test('pictures come one a call, in the shape that was chosen', async () => {
	// The model makes one picture a call, so `n: 2` has to become two equal orders. The first
	// picture is the result itself and the second goes into `more`.
	const { generate } = repeatSingles(imageAdapterFor(await start(), 'glm-image'))
	const picture = { bytes: PICTURE.png, mimeType: 'image/png' }
	const cat = { prompt: 'a cat', mode: 't2i', ratio: '2:3' } as const
	expect(await generate({ ...cat, n: 2 })).toMatchObject({ ...picture, more: [picture] })
	const orders = vendor.requests.filter(({ method }) => method === 'POST').map(({ body }) => body)
	const order = { model: 'glm-image', prompt: 'a cat', size: '1056x1568', watermark_enabled: false }
	expect(orders).toEqual([order, order])
	await expect(generate({ ...cat, refImages: [PNG] })).rejects.toThrow('at most 0 reference images')
	// The code inside the body decides, not the status: a 429 often means too many requests, but
	// here it means an empty account.
	vendor.answerNext({ status: 429, body: { error: { code: '1113', message: '余额不足' } } })
	await expect(generate(cat)).rejects.toMatchObject({ kind: 'accountEmpty', message: 'Zhipu image HTTP 429: 余额不足' })
})

test('the key makes texts too', async () => {
	const { generate } = textAdapterFor(await start(), 'glm-5.3')
	expect(await generate({ prompt: 'hello' })).toMatchObject({ text: 'You said: hello' })
})

test('a refusal says why, and what it means for the order', async () => {
	const submit = (context: Awaited<ReturnType<typeof start>>) => videoAdapterFor(context, MODEL).submit(USUAL)
	await expect(submit(await start({ apiKey: 'wrong' }))).rejects.toMatchObject({
		kind: 'wrongKey',
		message: 'CogVideoX submit failed (HTTP 401): 身份验证失败',
	})
	// From here on one server takes the requests, so the count at the end covers this context
	// alone.
	const context = await start({ gone: [MODEL] })
	await expect(submit(context)).rejects.toMatchObject({ kind: 'gone' })
	const said = (status: number, code: string) => ({ status, body: { error: { code, message: 'No.' } } })
	// The answers are used up in this order, so the kinds in the loop below have to match it. 1302
	// and 1113 share the status 429 but mean different things.
	vendor.answerNext(said(429, '1302'), said(429, '1113'), said(403, '1220'))
	for (const kind of ['busy', 'accountEmpty', 'closed']) await expect(submit(context)).rejects.toMatchObject({ kind })
	vendor.answerNext({ hangUp: true })
	await expect(submit(context)).rejects.toThrow(/^CogVideoX submit failed \(POST http.*\): other side closed$/)
	// One for the withdrawn model, three scripted refusals and one broken connection: none was
	// tried again.
	expect(vendor.requests).toHaveLength(5)
})

// These are refused by the adapter itself, before any request. The count in the first message
// comes from the pictures given.
test.each<[Partial<VideoRequest>, string]>([
	[GIVEN.references, 'at most 1 reference image (i2v) or 2 (flf). 2 currently connected'],
	[{ firstFrameImage: PNG, mode: 'flf' }, 'requires both first and last frame images'],
	[{ referenceVideoUrls: ['https://a/1.mp4'] }, 'cogvideox-3 goes by pictures only'],
])('it is not asked for what it cannot make: %j', async (asked, refusal) => {
	const context = await start()
	await expect(videoAdapterFor(context, MODEL).submit({ ...USUAL, ...asked })).rejects.toThrow(refusal)
	expect(vendor.requests).toEqual([])
})

test('of a task it says what went wrong', async () => {
	const adapter = videoAdapterFor(await start(), MODEL)
	// Three answers for three calls: two polls and the fetch. The failure has no message, so its
	// code is told instead.
	vendor.answerNext({ body: { task_status: 'FAIL', error: { code: '1301' } } }, { body: {} }, { body: {} })
	expect(await adapter.poll('film')).toEqual({ status: 'failed', message: '1301' })
	expect(await adapter.poll('film')).toEqual({
		status: 'transient_error',
		message: 'Unknown CogVideoX status <missing>',
	})
	await expect(adapter.fetchResult('film')).rejects.toMatchObject({
		message: 'CogVideoX task succeeded but video_result.url missing (task_status=unknown)',
	})
})
