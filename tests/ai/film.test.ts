/*
 * Takes the video adapter through a whole order against a test server: submit, poll, fetch the
 * result, and the refusals and odd answers that can come up on the way. `start` puts a new server
 * into the shared `vendor` and returns an adapter pointed at it, and the hook closes that server
 * after the test. So `start` has to run before a test reads `vendor.requests` or queues a reply
 * with `answerNext`, which replaces the server's usual reply to the next request.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { type ProviderContext, type VideoRequest, videoAdapterFor } from '#ai'
import { viduFilms } from '../app/vendors/filmVendors'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

const PNG = Uint8Array.of(0x89, 0x50, 0x4e, 0x47)
const JPEG = Uint8Array.of(0xff, 0xd8, 0xff)
/**
 * The base64 text is the four bytes of PNG, so the two constants have to change together.
 */
const PNG_URL = 'data:image/png;base64,iVBORw=='
const FILM = Uint8Array.of(7, 7, 7)
/**
 * With runningPolls at 1, the first poll of a task finds it running and the second finds it done.
 */
const options = { apiKey: 'right', runningPolls: 1, video: FILM }

const VENDORS = {
	vidu: { api: viduFilms, path: '/', model: 'viduq3-pro' },
}
type VendorType = keyof typeof VENDORS

let vendor: Vendor
afterEach(() => vendor?.close())

/**
 * Passing undefined as the model still picks the default, and `context` is spread last so that a
 * test can replace the right key with a wrong one.
 */
async function start(type: VendorType, model = VENDORS[type].model, context: Partial<ProviderContext> = {}) {
	const { api, path } = VENDORS[type]
	vendor = await startVendor(api(options))
	const provider = { providerId: type, type, apiKey: 'right', baseURL: vendor.url + path, ...context }
	return videoAdapterFor(provider, model)
}

const portrait = { prompt: 'a cat', durationSec: 5, size: '720x1280', ratio: '9:16', audio: true }
const pictures = (count: number) => ({ referenceImages: Array<Uint8Array>(count).fill(PNG) })
const frames = { firstFrameImage: PNG, lastFrameImage: JPEG, lastFrameImageUrl: 'https://a/last.jpg' }

describe('a film is made', () => {
	// The request is laid over `portrait`, and the last column lists just the fields of interest:
	// 720x1280 has to arrive as 720p, 480x854 as 540p.
	const cases: [VendorType, string, Partial<VideoRequest>, object][] = [
		['vidu', 'viduq3-pro', {}, { aspect_ratio: '9:16', resolution: '720p', audio: true }],
		['vidu', 'viduq2', { ...pictures(1), size: '480x854' }, { images: [PNG_URL], resolution: '540p' }],
		['vidu', 'viduq3-pro', { firstFrameImage: JPEG, ...pictures(2) }, { subjects: [{ images: [PNG_URL, PNG_URL] }] }],
	]
	test.each(cases)('by %s, %s: %j', async (type, model, request, sent) => {
		const adapter = await start(type, model)
		const { vendorTaskId } = await adapter.submit({ ...portrait, ...request })
		expect(vendor.requests[0]?.body).toMatchObject(sent)
		expect(await adapter.poll(vendorTaskId)).toMatchObject({ status: 'running' })
		expect(await adapter.poll(vendorTaskId)).toEqual({ status: 'succeeded' })
		expect(await adapter.fetchResult(vendorTaskId)).toEqual({ bytes: FILM, mimeType: 'video/mp4' })
	})
})

test.each<[VendorType, string]>([['vidu', 'Vidu submit failed (HTTP 401): invalid api key']])(
	'%s says why it refuses a request, and is not asked twice without an answer',
	async (type, refusal) => {
		const adapter = await start(type, undefined, { apiKey: 'wrong' })
		await expect(adapter.submit(portrait)).rejects.toThrow(new Error(refusal))
		vendor.answerNext({ hangUp: true })
		await expect(adapter.submit(portrait)).rejects.toThrow(/ failed \(POST http.*\): other side closed$/)
		// One request was refused and one was cut off; a silent retry of either would make it
		// three.
		expect(vendor.requests).toHaveLength(2)
		expect(() => videoAdapterFor({ providerId: 'p', type, apiKey: 'k' }, 'm')).toThrow(
			/provider requires an? .*baseURL/,
		)
	},
)

test.each<[VendorType, string, Partial<VideoRequest>, string]>([
	['vidu', 'viduq3-pro', pictures(8), 'at most 7 subject images, 8 currently connected'],
	['vidu', 'viduq3-pro', frames, 'cannot end on a given picture'],
])('%s is not asked for what %s cannot make: %j', async (type, model, request, refusal) => {
	const adapter = await start(type, model)
	await expect(adapter.submit({ ...portrait, ...request })).rejects.toThrow(refusal)
	expect(vendor.requests).toEqual([])
})

describe('asked after a task', () => {
	const transient = (message: string) => ({ status: 'transient_error', message })
	const failed = (message: string) => ({ status: 'failed', message })
	// Only the state "failed" ends the task here; a 503 or an answer without a state leaves it
	// open to another poll.
	const cases: [VendorType, VendorAnswer, object][] = [
		['vidu', { status: 503 }, transient('Vidu upstream busy (HTTP 503)')],
		['vidu', { body: { state: 'failed', err_code: 'AuditSubmitIllegal' } }, failed('AuditSubmitIllegal')],
		['vidu', { body: {} }, transient('Unknown Vidu state unknown')],
	]
	test.each(cases)('%s answers %j', async (type, answer, expected) => {
		const adapter = await start(type)
		vendor.answerNext(answer)
		expect(await adapter.poll('film')).toEqual(expected)
	})
})

test.each<[VendorType, string]>([['vidu', 'Vidu task succeeded but creation URL missing (state=unknown)']])(
	'%s has no film after all',
	async (type, message) => {
		const adapter = await start(type)
		vendor.answerNext({ body: {} })
		await expect(adapter.fetchResult('film')).rejects.toThrow(new Error(message))
	},
)
