import { afterEach, describe, expect, onTestFinished, test } from 'vitest'
import { PassingError, type ProviderContext, type VideoRequest, videoAdapterFor } from '#ai'
import { buildVeoRequest } from '../../packages/ai/gemini/video'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'
import { veo } from '../app/vendors/veo'

const PNG = Uint8Array.of(0x89, 0x50, 0x4e, 0x47)
const JPEG = Uint8Array.of(0xff, 0xd8, 0xff)
const VIDEO = Uint8Array.of(7, 7, 7)
const options = { apiKey: 'right', runningPolls: 1, video: VIDEO }

const VENDORS = {
	gemini: { api: veo(options), path: '/v1beta/', model: 'veo-3.1-generate-preview' },
}
type VendorType = keyof typeof VENDORS
/**
 * `Object.keys` returns plain strings, so the cast restores the names that `start` accepts.
 */
const EVERY_VENDOR = Object.keys(VENDORS) as VendorType[]

let vendor: Vendor | undefined
afterEach(() => vendor?.close())

/**
 * `context` is spread last, so a test can replace the key or add headers. The vendor is returned
 * as well because the shared variable may be undefined for the compiler.
 */
async function start(type: VendorType, context: Partial<ProviderContext> = {}) {
	vendor = await startVendor(VENDORS[type].api)
	const baseURL = vendor.url + VENDORS[type].path
	const provider = { providerId: type, type, apiKey: 'right', baseURL, ...context }
	return { vendor, adapter: videoAdapterFor(provider, VENDORS[type].model) }
}

/**
 * Text only, a first frame, a reference picture and a pair of frames. Some values are ones Veo has
 * no match for, such as the ratio 4:3, and must not make the submit fail.
 */
const REQUESTS: VideoRequest[] = [
	{ prompt: 'a cat', mode: 't2v', durationSec: 4, size: '1920x1080', ratio: '4:3', audio: false },
	{ prompt: 'a cat', mode: 'i2v', firstFrameImage: PNG, durationSec: 8, size: '1080P', ratio: '16:9' },
	{ prompt: 'a cat', mode: 'i2v', referenceImages: [JPEG], referenceImageUrls: [undefined] },
	{ prompt: 'a cat', mode: 'flf', firstFrameImage: PNG, lastFrameImage: JPEG, lastFrameImageUrl: 'https://a/b.jpg' },
]

test.each(EVERY_VENDOR)('%s takes every kind of request, makes the video and hands it over', async (type) => {
	const { adapter } = await start(type)
	for (const request of REQUESTS) {
		const { vendorTaskId } = await adapter.submit(request)
		let poll = await adapter.poll(vendorTaskId)
		// One more poll is enough with `runningPolls: 1`. The condition also lets a vendor pass
		// that is done at the first poll.
		if (poll.status === 'running') poll = await adapter.poll(vendorTaskId)
		expect(poll).toEqual({ status: 'succeeded' })
		expect(await adapter.fetchResult(vendorTaskId)).toEqual({ bytes: VIDEO, mimeType: 'video/mp4' })
	}
})

test.each<[VendorType, string]>([
	['gemini', 'Veo submit failed (HTTP 400): API key not valid. Please pass a valid API key.'],
])('%s says why it refuses a request', async (type, message) => {
	const { adapter } = await start(type, { apiKey: 'wrong' })
	// An Error object makes `toThrow` compare the whole message, whereas a string would only have
	// to occur in it.
	await expect(adapter.submit(REQUESTS[0]!)).rejects.toThrow(new Error(message))
})

describe('asked after a task', () => {
	const transient = (message: string) => ({ status: 'transient_error', message })
	const failed = (message: string) => ({ status: 'failed', message })
	const unseen = (message: string) => ({ ...failed(message), task: 'unseen' })
	const lost = (message: string) => ({ ...failed(message), task: 'lost' })
	const noAnswer = transient('Network error: fetch failed: other side closed')
	// A connection that breaks, before or during the answer, and a 503 are transient. A 404 means
	// the task is lost, and a 400 about the key means its state wasn't seen. An error without a
	// message is told by its code, and an operation that is done without a film has failed.
	const cases: [VendorType, VendorAnswer, object][] = [
		['gemini', { hangUp: true }, noAnswer],
		['gemini', { hangUp: 'midway', body: {} }, transient('Network error: The answer broke off: other side closed')],
		['gemini', { status: 503 }, transient('Veo upstream busy (HTTP 503)')],
		['gemini', { status: 404, body: 'gone' }, lost('Veo poll failed (HTTP 404): "gone"')],
		['gemini', { status: 400, body: 'No API key' }, unseen('Veo poll failed (HTTP 400): "No API key"')],
		['gemini', { body: { error: { code: 8 } } }, failed('Veo error 8')],
		['gemini', { body: { done: true } }, failed('Veo operation done but no generatedSamples in response')],
	]
	test.each(cases)('%s answers %j', async (type, answer, expected) => {
		const { vendor, adapter } = await start(type)
		vendor.answerNext(answer)
		// No task was submitted under this name. The scripted answer comes whatever the id is.
		expect(await adapter.poll('film')).toEqual(expected)
	})
})

// 'passes' stands for a `PassingError`, after which another try may succeed: a broken connection
// or a 500. An error reported by the operation itself stays.
test.each<[VendorType, VendorAnswer[], string, 'passes' | 'stays']>([
	['gemini', [{ hangUp: true }], 'Veo result query failed (network): fetch failed', 'passes'],
	['gemini', [{ status: 500 }], 'Veo result query failed (HTTP 500)', 'passes'],
	['gemini', [{ body: { error: { message: 'lost' } } }], 'Veo operation done but video URI missing: lost', 'stays'],
])('%s has no video after all: %j', async (type, answers, message, trouble) => {
	const { vendor, adapter } = await start(type)
	vendor.answerNext(...answers)
	// If the fetch succeeded by mistake, its result would land here and fail the check of the
	// message.
	const error = await adapter.fetchResult('film').catch((error) => error)
	expect(error.message).toContain(message)
	expect(error instanceof PassingError).toBe(trouble === 'passes')
})

test.each(['names', 'redirects to'])('Veo’s key stays with its API when that %s another host', async (how) => {
	const host = await startVendor(() => ({ body: VIDEO }))
	// `afterEach` knows only `vendor`, so the second server needs its own clean-up.
	onTestFinished(host.close)
	const { vendor, adapter } = await start('gemini', { headers: { 'x-team': 'team-7654' } })
	const film = (uri: string) => ({
		body: { done: true, response: { generateVideoResponse: { generatedSamples: [{ video: { uri } }] } } },
	})
	// The film's address either lies on the other host at once, or on the vendor, whose second
	// answer then redirects there. The redirect is the harder case, as headers set for the first
	// request could be carried along.
	if (how === 'names') vendor.answerNext(film(`${host.url}/film`))
	else vendor.answerNext(film(`${vendor.url}/film`), { status: 302, headers: { location: `${host.url}/film` } })
	expect(await adapter.fetchResult('film')).toMatchObject({ bytes: VIDEO })
	// Shows that the headers were really sent to the API, without which their absence at the other
	// host would prove nothing.
	expect(vendor.requests.at(-1)?.headers).toMatchObject({ 'x-goog-api-key': 'right', 'x-team': 'team-7654' })
	for (const header of ['x-goog-api-key', 'x-team']) expect(host.requests[0]?.headers).not.toHaveProperty(header)
})

// Values without a match are left out rather than sent. 5.4 seconds round to 5 and are dropped,
// 5.6 round to 6 and are sent. 1080p goes along with 8 seconds but is dropped with 4, where the
// duration is kept. Durations are sent as strings.
test.each<[Partial<VideoRequest>, object]>([
	[{ ratio: '4:3', size: '720P', durationSec: 5.4 }, { resolution: '720p' }],
	[
		{ ratio: '9:16', durationSec: 5.6 },
		{ aspectRatio: '9:16', durationSeconds: '6' },
	],
	[
		{ size: '1080x1920', durationSec: 8 },
		{ resolution: '1080p', durationSeconds: '8' },
	],
	[{ size: '1920x1080', durationSec: 4 }, { durationSeconds: '4' }],
	[{ size: '4K' }, { resolution: '4k' }],
])('Veo gets of %j what it knows', (request, expected) => {
	// The trip through JSON leaves what would go over the wire, without undefined fields.
	const { parameters } = JSON.parse(JSON.stringify(buildVeoRequest({ prompt: '', ...request })))
	expect(parameters).toEqual({ ...expected, numberOfVideos: 1, personGeneration: 'allow_all' })
})
