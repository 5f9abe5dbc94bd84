import { afterEach, expect, test } from 'vitest'
import { recordOf, TemporaryError, type ThreeDRequest, threeDAdapterFor } from '#ai'
import { pickFalMesh } from '../../packages/ai/fal/mesh'
import { falQueue } from '../app/vendors/falQueue'
import { startVendor, type Vendor, type VendorAnswer } from '../app/vendors/startVendor'
import { TRIANGLE } from '../app/vendors/triangle'

let vendor: Vendor
// The tests of `pickFalMesh` start no vendor, so run alone they leave this unset. After other
// tests they close the last vendor once more, which `close` has to bear.
afterEach(() => vendor?.close())

/**
 * The vendor accepts only 'right', while `apiKey` is what the adapter sends, so another value
 * provokes a refusal.
 */
async function start(model = 'fal-ai/hunyuan3d-v3/text-to-3d', apiKey = 'right') {
	vendor = await startVendor(falQueue({ apiKey: 'right', runningPolls: 1, ownUrl: 'https://queue.example' }))
	return threeDAdapterFor({ providerId: 'p1', type: 'fal', apiKey, baseURL: vendor.url }, model)
}

const FROM_TEXT: ThreeDRequest = { prompt: 'a chair', format: 'glb' }
const FROM_PICTURE: ThreeDRequest = { ...FROM_TEXT, refImageUrl: 'data:image/png;base64,iVBORw==' }

const HUNYUAN = 'fal-ai/hunyuan-3d/v3.1'
/**
 * Taken from the provider's record, so a 3D model added there is tested without a change here.
 */
const MODELS = recordOf('fal').models.flatMap(({ id, caps, offer }) => (caps.includes('3D') ? [{ id, offer }] : []))
test.each(MODELS)('$id makes a model, also behind a relay', async ({ id, offer }) => {
	const adapter = await start(id)
	// Models that take a frame get the picture as well. One without an `offer` gets text only.
	const { vendorTaskId } = await adapter.submit(offer?.takes.includes('frame') ? FROM_PICTURE : FROM_TEXT)
	// `runningPolls: 1` makes exactly the first poll answer that the task is running.
	expect(await adapter.poll(vendorTaskId)).toEqual({ status: 'running' })
	expect(await adapter.poll(vendorTaskId)).toEqual({ status: 'succeeded' })
	// The requests ask for GLB, but the rapid models are expected to hand over OBJ.
	const mimeType = id.includes('/rapid/') ? 'model/obj' : 'model/gltf-binary'
	expect(await adapter.fetchResult(vendorTaskId)).toEqual({ bytes: TRIANGLE, mimeType })
})

// The limits show what is counted. '椅' takes 3 bytes in UTF-8, so for the pro model 341 of them
// are 1023 bytes and fit into 1024, while 342 are 1026 and don't. The meshy model takes 600 of
// them, so there it is characters that count.
test.each([
	[`${HUNYUAN}/rapid/text-to-3d`, 'a', 200],
	[`${HUNYUAN}/pro/text-to-3d`, 'a', 1024],
	[`${HUNYUAN}/pro/text-to-3d`, '椅', 341],
	['meshy/v7.1/text-to-3d', '椅', 600],
])('%s reads prompts of "%s" up to %i characters, and people read so', async (id, letter, limit) => {
	const { submit } = await start(id)
	await submit({ ...FROM_TEXT, prompt: letter.repeat(limit) })
	const longer = submit({ ...FROM_TEXT, prompt: letter.repeat(limit + 1) })
	await expect(longer).rejects.toThrow(`The prompt is too long for ${id}. Please cut it to about ${limit} characters.`)
	// What the user typed fits by itself here, so the message has to blame the skills and not ask
	// for a shorter prompt.
	const skilled = submit({ ...FROM_TEXT, prompt: letter.repeat(limit + 1), typedPrompt: letter.repeat(limit) })
	await expect(skilled).rejects.toThrow(`The chosen skills make the prompt too long for ${id}.`)
	// Only the prompt that fits reached the vendor. The other two were refused before a request
	// was made.
	expect(vendor.requests).toHaveLength(1)
})

test('fal says why it refuses a request', async () => {
	const submit = async (request: ThreeDRequest, apiKey?: string) => (await start(undefined, apiKey)).submit(request)
	await expect(submit(FROM_TEXT, 'wrong')).rejects.toThrow('fal 3D submit failed (401): Cannot access application.')
	// The next submit puts a new server into `vendor`, and `afterEach` closes only the last one.
	vendor.close()
	await expect(submit({ ...FROM_TEXT, prompt: '' })).rejects.toThrow(/^fal 3D submit failed \(422\): .*expected string/)
	// A missing key throws while the adapter is being made, not as a rejected promise, hence the
	// function.
	expect(() => threeDAdapterFor({ providerId: 'p1', type: 'fal', apiKey: '' }, 'm')).toThrow(
		'fal 3D generation requires an API key',
	)
})

/**
 * Both addresses name a host that isn't the vendor's, yet the scripted answers below arrive: the
 * adapter has to send these calls to its `baseURL`.
 */
const TASK = 'id|https://queue.example/fal-ai/m/requests/id/status|https://queue.example/fal-ai/m/requests/id|obj'

// A transient error leaves the task open for another poll, while 'failed' is final. `task` tells
// apart a task that couldn't be looked at (401) from one that fal no longer knows (404). COMPLETED
// together with an error is a failure too.
test.each<[VendorAnswer, object]>([
	[{ hangUp: true }, { status: 'transient_error', message: 'Network error: fetch failed: other side closed' }],
	[{ status: 503 }, { status: 'transient_error', message: 'fal status 503' }],
	[{ body: Uint8Array.of(60) }, { status: 'transient_error', message: 'Unknown fal status' }],
	[
		{ status: 401 },
		{
			status: 'failed',
			message: 'fal rejected the credentials (HTTP 401) — check the API key',
			task: 'unseen',
		},
	],
	[{ status: 404 }, { status: 'failed', message: 'fal status 404', task: 'lost' }],
	[{ body: { status: 'COMPLETED', error: 'Too dark' } }, { status: 'failed', message: 'Too dark' }],
	[{ body: { status: 'CANCELLED' } }, { status: 'failed', message: 'fal status "CANCELLED"' }],
])('asked after a task, fal answers %j', async (answer, expected) => {
	const adapter = await start()
	vendor.answerNext(answer)
	expect(await adapter.poll(TASK)).toEqual(expected)
})

test.each<[VendorAnswer, string, 'passes' | 'stays']>([
	[{ status: 502 }, 'fal 3D response fetch failed (502): unknown', 'passes'],
	[{ status: 500, body: { detail: 'No mesh' } }, 'fal 3D response fetch failed (500): No mesh', 'stays'],
	[{ body: { seed: 1, images: [] } }, 'fal 3D response carried no mesh URL (keys: seed, images)', 'stays'],
])('there is no model after all: %j', async (answer, message, trouble) => {
	const adapter = await start()
	vendor.answerNext(answer)
	// Turns the rejection into a value, so that its message and its class can both be checked.
	const error = await adapter.fetchResult(TASK).catch((error) => error)
	expect(error.message).toBe(message)
	expect(error instanceof TemporaryError).toBe(trouble === 'passes')
})

const file = (url: string, facts = {}) => ({ url, ...facts })
// The wanted format wins over GLB and `model_mesh`. Null or empty entries are skipped. A content
// type that says nothing about the mesh gives way to the key or the file's extension, and case
// doesn't matter: 'Chair.GLB' yields model/gltf-binary.
test.each([
	[{ model_urls: { glb: file('g'), obj: file('o') }, model_mesh: file('m') }, 'o', 'model/obj'],
	[{ model_urls: { obj: null, fbx: file('f') } }, 'f', 'model/fbx'],
	[{ model_glb: file('g', { content_type: 'application/octet-stream' }) }, 'g', 'model/gltf-binary'],
	[{ model_mesh: file('m', { file_name: 'Chair.GLB' }) }, 'm', 'model/gltf-binary'],
	[{ model_meshes: [{}, file('m', { content_type: 'Model/glTF+JSON' })] }, 'm', 'model/gltf+json'],
])('of %j, an OBJ is taken, else what there is', (answer, url, mimeType) => {
	expect(pickFalMesh(answer, 'obj')).toEqual({ url, mimeType })
})
