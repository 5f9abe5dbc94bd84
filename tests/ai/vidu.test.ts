import { afterEach, expect, test } from 'vitest'
import { type VideoRequest, videoAdapterFor } from '#ai'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'
import { viduFilms } from '../app/vendors/vidu'
import { FILM, GIVEN, LAST_URL, makeFilm, PNG, PNG_URL } from './makeFilm'

const rain: VideoRequest = { prompt: 'Rain', durationSec: 8, ratio: '3:4', resolution: '1080P', audio: true }
const { frame, frames } = GIVEN
const references = (count: number) => ({ referenceImages: Array<Uint8Array>(count).fill(PNG) })

let vendor: Vendor
// Needs no check for undefined, since each test here starts a vendor first.
afterEach(() => vendor.close())

async function startVidu(apiKey = 'right') {
	vendor = await startVendor(viduFilms({ apiKey: 'right', runningPolls: 1, video: FILM }))
	return { providerId: 'p1', type: 'vidu', apiKey, baseURL: vendor.url }
}
const start = async (model = 'viduq3-pro', apiKey?: string) => videoAdapterFor(await startVidu(apiKey), model)

// The pictures decide the endpoint: none, one frame, a pair of frames or references. Durations are
// brought into the model's range, so 30 seconds become 16 and, for viduq3 with references, 1
// becomes 3. That model also gets 9:16 in place of 3:4. `toMatchObject` checks only the fields
// listed.
test.each<[string, Partial<VideoRequest>, string, object]>([
	['viduq3-pro', {}, 'text2video', { aspect_ratio: '3:4', resolution: '1080p', duration: 8, audio: true }],
	['viduq3-pro', { durationSec: 30, resolution: undefined, size: '480x854' }, 'text2video', { duration: 16 }],
	['viduq3-pro', frame, 'img2video', { images: [PNG_URL], resolution: '1080p' }],
	['viduq3-pro', frames, 'start-end2video', { images: [PNG_URL, LAST_URL] }],
	['viduq3', { ...references(7), durationSec: 1 }, 'reference2video', { aspect_ratio: '9:16', duration: 3 }],
	['viduq4-preview', { ...frame, resolution: '4K' }, 'img2video', { resolution: '4K' }],
	['viduq4-preview', references(15), 'reference2video', { images: Array(15).fill(PNG_URL) }],
])('%s for %j is asked at %s for %j', async (model, request, endpoint, sent) => {
	const context = await startVidu()
	expect(await makeFilm(vendor, context, model, { ...rain, ...request })).toMatchObject(sent)
	expect(vendor.requests[0]!.path).toBe(`/ent/v2/${endpoint}`)
})

test('what Vidu refuses is told in its words, and never ordered twice', async () => {
	const unknown = await start('viduq9')
	const gone = { kind: 'gone', message: 'model viduq9 is not available' }
	await expect(unknown.submit(rain)).rejects.toMatchObject(gone)
	// The next `start` overwrites `vendor`, so this server has to be closed here.
	vendor.close()
	const adapter = await start(undefined, 'wrong')
	// The anchors make sure that Vidu's words stand alone, without a prefix.
	await expect(adapter.submit(rain)).rejects.toThrow(/^invalid api key$/)
	vendor.answerNext({ hangUp: true })
	await expect(adapter.submit(rain)).rejects.toThrow(/^Vidu submit failed \(POST http.*\): other side closed$/)
	// viduq3-pro takes no references, and the adapter says so before sending anything.
	await expect(adapter.submit({ ...rain, ...references(8) })).rejects.toThrow('at most 0 reference images')
	// The wrong key and the broken connection make one request each. After a broken connection
	// nobody knows whether the order arrived, so a retry could pay for a second film.
	expect(vendor.requests).toHaveLength(2)
})

// An answer without a state is no verdict on the film, so it counts as transient. A failure
// without a message is told by its `err_code`.
test.each<[VendorAnswer, object]>([
	[{ status: 503 }, { status: 'transient_error', message: 'Vidu upstream busy (HTTP 503)' }],
	[{ body: { state: 'failed', err_code: 'AuditSubmitIllegal' } }, { status: 'failed', message: 'AuditSubmitIllegal' }],
	[{ body: {} }, { status: 'transient_error', message: 'Unknown Vidu state unknown' }],
])('asked after a film, Vidu answers %j', async (answer, expected) => {
	const adapter = await start()
	vendor.answerNext(answer)
	expect(await adapter.poll('film')).toEqual(expected)
})

test('a finished film without an address is none', async () => {
	const adapter = await start()
	vendor.answerNext({ body: {} })
	const message = 'Vidu task succeeded but creation URL missing (state=unknown)'
	await expect(adapter.fetchResult('film')).rejects.toThrow(new Error(message))
})
