import { afterEach, describe, expect, test } from 'vitest'
import { PassingError, type ProviderContext, type VideoRequest, videoAdapterFor } from '#ai'
import { seedanceContent } from '../../packages/ai/doubao/seedanceContent'
import { minimaxVideo } from '../app/vendors/minimaxVideo'
import { seedance } from '../app/vendors/seedance'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

const PNG = Uint8Array.of(0x89, 0x50, 0x4e, 0x47)
const JPEG = Uint8Array.of(0xff, 0xd8, 0xff)
const VIDEO = Uint8Array.of(7, 7, 7)
const options = { apiKey: 'right', runningPolls: 1, video: VIDEO }

const VENDORS = {
	minimax: { api: minimaxVideo(options), path: '/v1', model: 'MiniMax-Hailuo-02' },
	doubao: { api: seedance(options), path: '/api/v3', model: 'doubao-seedance-1-0-pro-250528' },
}
type VendorType = keyof typeof VENDORS
const EVERY_VENDOR = Object.keys(VENDORS) as VendorType[]

let vendor: Vendor | undefined
afterEach(() => vendor?.close())

async function start(type: VendorType, context: Partial<ProviderContext> = {}) {
	vendor = await startVendor(VENDORS[type].api)
	const baseURL = vendor.url + VENDORS[type].path
	const provider = { providerId: type, type, apiKey: 'right', baseURL, ...context }
	return { vendor, adapter: videoAdapterFor(provider, VENDORS[type].model) }
}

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
		if (poll.status === 'running') poll = await adapter.poll(vendorTaskId)
		expect(poll).toEqual({ status: 'succeeded' })
		expect(await adapter.fetchResult(vendorTaskId)).toEqual({ bytes: VIDEO, mimeType: 'video/mp4' })
	}
})

test.each<[VendorType, string]>([
	['minimax', 'login fail: invalid api key'],
	['doubao', 'Seedance submit failed: The API key in the request is missing or invalid.'],
])('%s says why it refuses a request', async (type, message) => {
	const { adapter } = await start(type, { apiKey: 'wrong' })
	await expect(adapter.submit(REQUESTS[0]!)).rejects.toThrow(new Error(message))
})

describe('asked after a task', () => {
	const transient = (message: string) => ({ status: 'transient_error', message })
	const failed = (message: string) => ({ status: 'failed', message })
	const unseen = (message: string) => ({ ...failed(message), task: 'unseen' })
	const lost = (message: string) => ({ ...failed(message), task: 'lost' })
	const noAnswer = transient('Network error: fetch failed: other side closed')
	const cases: [VendorType, VendorAnswer, object][] = [
		['minimax', { hangUp: true }, noAnswer],
		['minimax', { status: 502 }, transient('HTTP 502')],
		['minimax', { status: 401 }, unseen('MiniMax rejected the credentials (HTTP 401) — re-enter the API key')],
		['minimax', { status: 400 }, lost('MiniMax poll failed (HTTP 400)')],
		['minimax', { body: { status: 'Fail', base_resp: { status_msg: 'unsafe' } } }, failed('unsafe')],
		[
			'minimax',
			{ body: { base_resp: { status_code: 2013, status_msg: 'no task' } } },
			{ ...transient('no task'), task: 'lost' },
		],
		['minimax', { body: Uint8Array.of(60) }, transient('Unknown MiniMax status')],
		['doubao', { hangUp: true }, noAnswer],
		['doubao', { status: 429 }, transient('Seedance upstream error (HTTP 429)')],
		['doubao', { body: { error: { message: 'no route' } } }, transient('no route')],
		['doubao', { body: { status: 'succeeded' } }, failed('Seedance succeeded but video_url missing')],
		['doubao', { body: { status: 'expired', error: { code: 'Timeout' } } }, failed('Seedance timed out (Timeout)')],
		['doubao', { body: { status: 'failed', error: { message: ' dark ' } } }, failed('Seedance failed: dark')],
	]
	test.each(cases)('%s answers %j', async (type, answer, expected) => {
		const { vendor, adapter } = await start(type)
		vendor.answerNext(answer)
		expect(await adapter.poll('film')).toEqual(expected)
	})
})

test.each<[VendorType, VendorAnswer[], string, 'passes' | 'stays']>([
	['minimax', [{ status: 502 }], 'MiniMax result query failed (HTTP 502)', 'passes'],
	['minimax', [{ body: { base_resp: { status_code: 1002, status_msg: 'busy' } } }], 'busy', 'passes'],
	['minimax', [{ body: {} }], 'MiniMax result missing file_id', 'stays'],
	['minimax', [{ body: { file_id: 1 } }, { body: {} }], 'MiniMax result missing download_url', 'stays'],
	['doubao', [{ hangUp: true }], 'fetch failed', 'passes'],
	['doubao', [{ status: 500 }], 'Seedance fetchResult poll failed (HTTP 500)', 'passes'],
	['doubao', [{ hangUp: 'midway', body: {} }], 'The answer broke off', 'passes'],
	['doubao', [{ body: {} }], 'Seedance result missing video_url', 'stays'],
])('%s has no video after all: %j', async (type, answers, message, trouble) => {
	const { vendor, adapter } = await start(type)
	vendor.answerNext(...answers)
	const error = await adapter.fetchResult('film').catch((error) => error)
	expect(error.message).toContain(message)
	expect(error instanceof PassingError).toBe(trouble === 'passes')
})

test.each<[VendorType, VideoRequest, RegExp]>([
	[
		'minimax',
		{ prompt: '', mode: 'i2v', referenceImages: [PNG, PNG] },
		/only 1 reference image.* 2 currently connected/,
	],
	['minimax', { prompt: '', mode: 'i2v' }, /requires a first frame image/],
	['minimax', { prompt: '', mode: 'flf', firstFrameImage: PNG }, /requires both/],
	['doubao', { prompt: '', mode: 'i2v' }, /requires a first frame image/],
	['doubao', { prompt: '', mode: 'flf', lastFrameImage: PNG }, /requires both/],
	['doubao', { prompt: '', mode: 'mref', referenceAudioUrls: ['https://a/b.mp3'] }, /at least 1 reference image/],
])('%s is not asked for what it cannot make: %j', async (type, request, message) => {
	const { vendor, adapter } = await start(type)
	await expect(adapter.submit(request)).rejects.toThrow(message)
	expect(vendor.requests).toEqual([])
})

test.each<[Partial<VideoRequest>, string]>([
	[{ size: '1280x720', ratio: '16:9' }, 'a cat --dur 5 --resolution 720p --ratio 16:9'],
	[{ size: '1920x1080', ratio: '2:1', durationSec: 7.5 }, 'a cat --dur 7.5 --resolution 1080p'],
	[{ size: '720P' }, 'a cat --dur 5'],
])('Seedance reads %j in the prompt', (request, text) => {
	expect(seedanceContent({ prompt: 'a cat', ...request })).toEqual([{ type: 'text', text }])
})

test('Seedance gets every reference with its role, by its public address where it has one', () => {
	const content = seedanceContent({
		prompt: '',
		mode: 'mref',
		referenceImages: [PNG, JPEG],
		referenceImageUrls: [undefined, 'https://a/2.jpg'],
		referenceVideoUrls: ['https://a/3.mp4'],
		referenceAudioUrls: ['https://a/4.mp3'],
	})
	expect(content.slice(1)).toMatchObject([
		{ image_url: { url: 'data:image/png;base64,iVBORw==' }, role: 'reference_image' },
		{ image_url: { url: 'https://a/2.jpg' }, role: 'reference_image' },
		{ video_url: { url: 'https://a/3.mp4' }, role: 'reference_video' },
		{ audio_url: { url: 'https://a/4.mp3' }, role: 'reference_audio' },
	])
})
