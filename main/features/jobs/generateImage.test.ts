/*
 * Runs picture orders from the call through the job engine to the stored job and asset, with a
 * mocked vendor in place of a real one. The tests share one provider, one job store and one mock,
 * so each finds its own job by a separate `nodeId`. Answers set with a `Once` method serve a
 * single call, after which the mock returns its default two bytes again. The order of the tests
 * matters: the first reads the mock's first call, and the last removes the provider that the
 * others need.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type ImageRequest, type MediaResult, registerVendorAdapters, unregisterVendorAdapters } from '#ai'
import { newUuid } from '#shared'
import { resolveAssetBytes } from '../assets/assetBytes'
import { setRoute } from '../providers/routes'
import { removeProvider, upsertProvider } from '../providers/store'
import { generateImage } from './generateImage'
import { generateNGridImage } from './generateNGridImage'
import { jobEngine } from './jobEngine'
import { jobStore } from './jobStore'

/** A vendor whose answers are set by the tests. */
const paint = vi.fn(
	async (_request: ImageRequest): Promise<MediaResult> => ({ bytes: Uint8Array.of(1, 2), mimeType: 'image/png' }),
)
/**
 * The key has to equal the `type` of the provider stored below, which is how an order reaches
 * `paint`.
 */
const vendor = { studio: { image: () => ({ generate: paint }) } }

beforeAll(async () => {
	registerVendorAdapters(vendor)
	const models = [{ modelId: 'studio-paint' }]
	await upsertProvider({ id: 'studio', type: 'studio', name: 'Studio', apiKey: 'k', models, isDefault: true })
})
afterAll(() => unregisterVendorAdapters(vendor))

test('a picture is enhanced, made, stored and listed among the jobs', async () => {
	const prompt = 'a woman reading a book'
	const image = await generateImage({ prompt, enhance: true, nodeId: 'n1', shotId: 's1', ratio: '16:9' })
	expect(await resolveAssetBytes(image.assetUrl)).toMatchObject({ bytes: Buffer.from([1, 2]) })
	expect(image).toMatchObject({ model: 'studio-paint', providerId: 'studio', mimeType: 'image/png' })
	expect(image).not.toHaveProperty('dataUrl')

	// Index 0 is this test's call only because no earlier test has used the mock.
	const asked = paint.mock.calls[0]?.[0]
	expect(asked).toMatchObject({ prompt: expect.stringMatching(/^Character study: Clean/), mode: 't2i', ratio: '16:9' })
	const { assetUrl, fileId } = image
	expect(await jobStore.get(image.jobId)).toMatchObject({
		type: 'image_gen',
		status: 'completed',
		progress: 100,
		nodeId: 'n1',
		modelId: 'studio-paint',
		input: { prompt: asked?.prompt, shotId: 's1', appliedSkills: ['enhance-prompt', 'scene-categories'] },
		result: { assetUrl, assetUrls: [assetUrl], fileIds: [fileId] },
	})
})

test('a picture that fails tells why, to its caller and in its job', async () => {
	// Only one call is rejected. If the engine ordered again after this error, the default answer
	// would succeed and the promise wouldn't reject.
	paint.mockRejectedValueOnce(new Error('The vendor is on holiday'))
	await expect(generateImage({ prompt: 'x', nodeId: 'failing' })).rejects.toThrow('The vendor is on holiday')
	const { rows } = await jobStore.list({ nodeId: 'failing' })
	expect(rows).toMatchObject([{ status: 'failed', error: 'The vendor is on holiday', finishedAt: expect.any(Number) }])
})

test('who waits for a picture hears that its job was cancelled', async () => {
	// The job is cancelled while its order is being carried out, and the vendor still delivers a
	// file. That late result mustn't turn the cancelled job into a completed one. The job is
	// looked up by its node, because `generateImage` tells the id only when it returns.
	paint.mockImplementationOnce(async () => {
		const job = (await jobStore.list({ nodeId: 'cancelled' })).rows[0]
		await jobEngine.cancel(job!.id)
		return { bytes: Uint8Array.of(1), mimeType: 'image/png' }
	})
	await expect(generateImage({ prompt: 'x', nodeId: 'cancelled' })).rejects.toThrow('Cancelled by user')
})

test('a picture composed of others is one job, with what its vendor bills and the pictures that it was given', async () => {
	paint.mockResolvedValueOnce({ bytes: Uint8Array.of(3), mimeType: 'image/png', costUsd: 0.02 })
	// The reference goes in as inline data. The vendor must get its decoded bytes, while the job's
	// row must hold only an asset URL.
	const inline = `data:image/png;base64,${Buffer.from('ref').toString('base64')}`
	const styleLine = 'Style: ink.'
	const request = { prompt: '', styleLine, ratio: '1:1', resolution: '2K', nodeId: 'grid', refAssetUrls: [inline] }
	const { jobId, result } = await generateNGridImage({ ...request, jobId: newUuid() })
	expect(result).toMatchObject({ jobId, model: 'studio-paint' })
	expect(paint.mock.lastCall?.[0]).toMatchObject({
		prompt: styleLine,
		mode: 'i2i',
		refImages: [Buffer.from('ref')],
	})
	const { rows } = await jobStore.list({ nodeId: 'grid' })
	const input = { refAssetUrls: [expect.stringMatching(/^vellora-asset:/)] }
	expect(rows).toMatchObject([{ id: jobId, status: 'completed', costUsd: 0.02, input }])
})

test('without a provider nothing can be made, and the message says where to add one', async () => {
	// The provider isn't restored, so a test added after this one would start without it.
	await removeProvider('studio')
	await expect(generateImage({ prompt: 'x' })).rejects.toThrow(
		'No provider configured — add one in Provider settings first',
	)
	// A plugin's vendor works without a provider in the settings.
	await setRoute({ task: 'text-to-image', providerId: 'studio', modelId: 'studio' })
	// The model is now `studio`, from the route, and no longer `studio-paint`, which went with the
	// provider.
	expect(await generateImage({ prompt: 'x' })).toMatchObject({ providerId: 'studio', model: 'studio' })
})
