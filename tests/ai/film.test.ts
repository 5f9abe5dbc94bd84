import { afterEach, describe, expect, test } from 'vitest'
import { type ProviderContext, type VideoRequest, videoAdapterFor } from '#ai'
import { findAgnesVideoUrl } from '../../packages/ai/agnes/video'
import { agnesFilms, cogVideoFilms, dashscopeFilms } from '../app/vendors/filmVendors'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

const PNG = Uint8Array.of(0x89, 0x50, 0x4e, 0x47)
const JPEG = Uint8Array.of(0xff, 0xd8, 0xff)
const PNG_URL = 'data:image/png;base64,iVBORw=='
const FILM = Uint8Array.of(7, 7, 7)
const options = { apiKey: 'right', runningPolls: 1, video: FILM }

const VENDORS = {
	dashscope: { api: dashscopeFilms, path: '/api/v1/', model: 'happyhorse-1.1-t2v' },
	zhipu: { api: cogVideoFilms, path: '/api/paas/v4', model: 'cogvideox-3' },
	agnes: { api: agnesFilms, path: '/v1/', model: 'agnes-video-2.5' },
}
type VendorType = keyof typeof VENDORS

let vendor: Vendor
afterEach(() => vendor?.close())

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
	const cases: [VendorType, string, Partial<VideoRequest>, object][] = [
		['dashscope', 'happyhorse-1.1-t2v', {}, { parameters: { duration: 5, resolution: '720P', ratio: '9:16' } }],
		['dashscope', 'wan2.6-t2v', { ratio: '4:5', size: '1080P' }, { parameters: { resolution: '1080P', audio: true } }],
		['dashscope', 'happyhorse-1.1-i2v', pictures(1), { input: { media: [{ type: 'first_frame', url: PNG_URL }] } }],
		['dashscope', 'happyhorse-1.1-r2v', pictures(9), { input: { media: { length: 9 } } }],
		['dashscope', 'wan2.6-i2v', { firstFrameImage: PNG }, { input: { img_url: PNG_URL } }],
		['zhipu', 'cogvideox-3', {}, { size: '1080x1920', duration: 5, with_audio: true }],
		['zhipu', 'cogvideox-3', { durationSec: 8, prompt: `${'x'.repeat(511)}🐈` }, { prompt: 'x'.repeat(511) }],
		['zhipu', 'cogvideox-3', { ...frames, mode: 'i2v' }, { image_url: [PNG_URL, 'https://a/last.jpg'] }],
		[
			'agnes',
			'agnes-video-2.5',
			{ durationSec: 20, size: '1920x1080' },
			{ mode: 'text', seconds: '12', size: '1080P' },
		],
		['agnes', 'agnes-video-2.5', { ...frames, durationSec: 2.4 }, { first_frame: 'iVBORw==', seconds: '4' }],
		[
			'agnes',
			'agnes-video-2.5',
			{ ...pictures(2), referenceAudioUrls: ['https://a/b.mp3'] },
			{ mode: 'reference', prompt: 'a cat\n\nReferences: <Picture 1>, <Picture 2>, <Audio 1>' },
		],
		['agnes', 'agnes-video-2.5', { ...pictures(2), prompt: 'as in <picture 2>' }, { prompt: 'as in <picture 2>' }],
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

test.each<[VendorType, string]>([
	['dashscope', 'DashScope submit failed (HTTP 401): invalid api key (InvalidApiKey)'],
	['zhipu', 'CogVideoX submit failed (HTTP 401): invalid api key'],
	['agnes', 'Agnes-AI video generation upstream error (HTTP 401): {"error":{"message":"invalid api key"}}'],
])('%s says why it refuses a request, and is not asked twice without an answer', async (type, refusal) => {
	const adapter = await start(type, undefined, { apiKey: 'wrong' })
	await expect(adapter.submit(portrait)).rejects.toThrow(new Error(refusal))
	vendor.answerNext({ hangUp: true })
	await expect(adapter.submit(portrait)).rejects.toThrow(/ failed \(POST http.*\): other side closed$/)
	expect(vendor.requests).toHaveLength(2)
	expect(() => videoAdapterFor({ providerId: 'p', type, apiKey: 'k' }, 'm')).toThrow(/provider requires an? .*baseURL/)
})

const lots = { referenceVideoUrls: ['https://a/1.mp4'], referenceAudioUrls: Array<string>(3).fill('https://a/1.mp3') }
test.each<[VendorType, string, Partial<VideoRequest>, string]>([
	['dashscope', 'happyhorse-1.1-t2v', pictures(1), 'happyhorse-1.1-t2v makes films from text only'],
	['dashscope', 'wan2.6-i2v', pictures(2), 'wan2.6-i2v accepts at most 1 reference image(s), 2 currently connected'],
	['dashscope', 'wan2.6-i2v', {}, 'DashScope wan2.6-i2v (i2v) requires a first-frame image'],
	['dashscope', 'wan2.6-i2v', frames, 'wan2.6-i2v cannot end on a given picture'],
	['dashscope', 'wan2.6-r2v', pictures(9), 'at most 8 reference images, 9 currently connected'],
	['dashscope', 'happyhorse-1.1-r2v', {}, 'requires at least 1 reference image'],
	['zhipu', 'cogvideox-3', pictures(2), 'at most 1 reference image (i2v) or 2 (flf). 2 currently connected'],
	['zhipu', 'cogvideox-3', { firstFrameImage: PNG, mode: 'flf' }, 'requires both first and last frame images'],
	['agnes', 'agnes-video-2.5', { ...pictures(1), mode: 'flf' }, 'requires both first and last frame images'],
	['agnes', 'agnes-video-2.5', { mode: 'i2v' }, 'i2v requires a first frame image'],
	['agnes', 'agnes-video-2.5-flash', pictures(6), 'at most 5 reference images, 6 currently connected'],
	['agnes', 'agnes-video-2.5-flash', lots, 'does not support reference videos'],
	['agnes', 'agnes-video-2.5', { referenceAudioUrls: Array(4).fill('u') }, 'at most 3 reference audio(s), 4'],
	['agnes', 'agnes-video-2.5', { referenceVideoUrls: Array(2).fill('u') }, 'at most 1 reference video, 2'],
])('%s is not asked for what %s cannot make: %j', async (type, model, request, refusal) => {
	const adapter = await start(type, model)
	await expect(adapter.submit({ ...portrait, ...request })).rejects.toThrow(refusal)
	expect(vendor.requests).toEqual([])
})

describe('asked after a task', () => {
	const transient = (message: string) => ({ status: 'transient_error', message })
	const failed = (message: string) => ({ status: 'failed', message })
	const output = (facts: object) => ({ body: { output: facts } })
	const cases: [VendorType, VendorAnswer, object][] = [
		['dashscope', output({ task_status: 'FAILED', code: 'Unsafe' }), failed('Unsafe')],
		['dashscope', output({ task_status: 'CANCELED' }), failed('DashScope reported CANCELED')],
		['dashscope', output({ task_status: 'UNKNOWN' }), { ...transient('Unknown DashScope status'), task: 'lost' }],
		['zhipu', { body: { task_status: 'FAIL', error: { code: '1301' } } }, failed('1301')],
		['zhipu', { body: {} }, transient('Unknown CogVideoX status <missing>')],
		['agnes', { body: { status: 'failed', error: { message: 'Too dark' } } }, failed('Too dark')],
		['agnes', { status: 404 }, { ...failed('Agnes-AI polling failed (HTTP 404)'), task: 'lost' }],
		[
			'agnes',
			{ body: { status: 'completed', url: '' } },
			transient(
				'Agnes-AI task completed but returned no video URL. keys: [status, url]; response: {"status":"completed","url":""}',
			),
		],
	]
	test.each(cases)('%s answers %j', async (type, answer, expected) => {
		const adapter = await start(type)
		vendor.answerNext(answer)
		expect(await adapter.poll('film')).toEqual(expected)
	})
})

test.each<[VendorType, string]>([
	['dashscope', 'DashScope task succeeded but video_url missing (status=unknown)'],
	['zhipu', 'CogVideoX task succeeded but video_result.url missing (task_status=unknown)'],
	['agnes', 'Agnes-AI result is missing video URL. keys: []; response: {}'],
])('%s has no film after all', async (type, message) => {
	const adapter = await start(type)
	vendor.answerNext({ body: {} })
	await expect(adapter.fetchResult('film')).rejects.toThrow(new Error(message))
})

test.each([
	[{ remixed_from_video_id: 'film-0', data: { url: 'https://a/data' }, link: 'https://a/b.mp4' }, 'https://a/data'],
	[{ cover: 'https://a/b.mp4.jpg', link: 'HTTPS://a/b.MP4?key=1' }, 'HTTPS://a/b.MP4?key=1'],
	[{ cover: 'https://a/b.jpg', note: 'see b.mp4' }, undefined],
])('the film of %j is found', (answer, url) => {
	expect(findAgnesVideoUrl(answer)).toBe(url)
})
