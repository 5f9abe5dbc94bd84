/*
 * Checks MiniMax speech and music from the request to the finished sound or the reason for its
 * failure. A test gets an adapter from start, which also sets the shared vendor, and passes it to
 * make, which submits, polls and fetches.
 */
import { afterEach, expect, test } from 'vitest'
import { type AsyncMediaAdapter, musicAdapterFor, recordOf, type SpeechRequest, speechAdapterFor } from '#ai'
import { minimaxAudio } from '../app/vendors/minimaxAudio'
import { SOUND } from '../app/vendors/sound'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'

let vendor: Vendor
afterEach(() => vendor.close())

/**
 * Both kinds share one adapter interface, so the same test can run for each. The models are the
 * defaults of the minimax record.
 */
const KINDS = {
	speech: { adapterFor: speechAdapterFor, model: recordOf('minimax').defaults.Audio! },
	music: { adapterFor: musicAdapterFor, model: recordOf('minimax').defaults.Music! },
}
type Kind = keyof typeof KINDS

async function start(kind: Kind, apiKey = 'right'): Promise<AsyncMediaAdapter<SpeechRequest>> {
	vendor = await startVendor(minimaxAudio({ apiKey: 'right' }))
	const { adapterFor, model } = KINDS[kind]
	return adapterFor({ providerId: 'p1', type: 'minimax', apiKey, baseURL: vendor.url }, model)
}

/** Sends a request and returns its sound, or the message of its error. */
async function make(adapter: AsyncMediaAdapter<SpeechRequest>, request: SpeechRequest) {
	const { vendorTaskId, ended } = await adapter.submit(request)
	// Once ended has settled, a single poll is enough to learn the outcome.
	await ended
	const { status, message } = await adapter.poll(vendorTaskId)
	return status === 'succeeded' ? await adapter.fetchResult(vendorTaskId) : message
}

test.each<Kind>(['speech', 'music'])('%s comes as a sound, or with the vendor’s reason', async (kind) => {
	const sound = { bytes: SOUND, mimeType: 'audio/mpeg' }
	expect(await make(await start(kind), { prompt: 'Rain on a tin roof' })).toEqual(sound)
	// The second start replaces vendor, so the first server has to be closed here.
	vendor.close()
	const refusal = await make(await start(kind, 'wrong'), { prompt: 'Rain' })
	expect(refusal).toMatch(/^MiniMax .* failed \(1004\): login fail: invalid api key$/)
})

test('a sentence is spoken in the chosen voice and speed', async () => {
	const adapter = await start('speech')
	await make(adapter, { prompt: 'Hello', voice: 'presenter_male', speed: 1.25, durationSec: 15 })
	// This request names neither voice nor speed and so shows the defaults: male-qn-qingse at
	// speed 1.
	await make(adapter, { prompt: 'Hello' })
	expect(vendor.requests.map(({ body }) => body.voice_setting)).toMatchObject([
		{ voice_id: 'presenter_male', speed: 1.25 },
		{ voice_id: 'male-qn-qingse', speed: 1 },
	])
})

// An answer with HTTP success can still be a failure, as with status_code 1000. The text "fff" has
// three hex digits, which is one and a half bytes and can't be decoded.
test.each<[VendorAnswer, string]>([
	[{ hangUp: true }, 'fetch failed: other side closed'],
	[{ status: 502, body: { error: 'busy' } }, 'MiniMax speech synthesis HTTP 502: busy'],
	[{ status: 403, body: Buffer.from('Blocked') }, 'MiniMax speech synthesis HTTP 403: Blocked'],
	[{ body: { base_resp: { status_code: 1000 } } }, 'MiniMax speech synthesis failed (1000): unknown error'],
	[{ body: { data: {} } }, 'MiniMax speech synthesis returned no audio data'],
	[{ body: { data: { audio: 'fff' } } }, 'MiniMax audio hex length is not even, cannot decode'],
])('%j is no sound', async (answer, reason) => {
	const adapter = await start('speech')
	vendor.answerNext(answer)
	// The reason arrives as the message of the poll, since submit doesn't reject for these
	// failures.
	expect(await make(adapter, { prompt: 'Hello' })).toBe(reason)
})
