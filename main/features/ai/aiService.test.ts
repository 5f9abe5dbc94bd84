import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import {
	type ImageRequest,
	registerVendorAdapters,
	type TextRequest,
	type TextResult,
	unregisterVendorAdapters,
} from '#ai'
import { resolveAssetBytes } from '../assets/assetBytes'
import { storeGeneratedAsset } from '../assets/storeAsset'
import { jobStore } from '../jobs/jobStore'
import { removeProvider, upsertProvider } from '../providers/store'
import { generateGraph, generateImage, generateText } from './aiService'
import { resolveReferenceImages } from './referenceImages'
import { TextGeneration } from './requests'
import { setRoute } from './routes'

/** A vendor that notes what it is asked, and answers by hand. */
const paint = vi.fn(async (_request: ImageRequest) => ({ bytes: Uint8Array.of(1, 2), mimeType: 'image/png' }))
const write = vi.fn(async (_request: TextRequest): Promise<TextResult> => ({ text: '' }))
const models: string[] = []
const noted =
	<Adapter>(adapter: Adapter) =>
	(_context: unknown, modelId: string) => {
		models.push(modelId)
		return adapter
	}
const vendor = { studio: { image: noted({ generate: paint }), text: noted({ generate: write }) } }

beforeAll(async () => {
	registerVendorAdapters(vendor)
	const painter = [{ modelId: 'studio-paint' }]
	await upsertProvider({ id: 'studio', type: 'studio', name: 'Studio', apiKey: 'k', models: painter, isDefault: true })
	await setRoute({ task: 'text', providerId: 'studio', modelId: 'studio-write' })
})
afterAll(() => unregisterVendorAdapters(vendor))
beforeEach(() => {
	paint.mockClear()
	write.mockClear()
	models.length = 0
})

test('a model writes as much as it may, unless the request says how much', async () => {
	const models = [
		{ modelId: 'long', maxOutputTokens: 32_000 },
		{ modelId: 'pulled', maxOutputTokens: 4096 },
	]
	await upsertProvider({ id: 'writers', type: 'studio', name: 'Writers', apiKey: 'k', models })
	const limitOf = async (model: string, maxOutputTokens?: number) => {
		await generateText(TextGeneration.parse({ providerId: 'writers', model, prompt: 'A', maxOutputTokens }))
		return write.mock.lastCall?.[0].maxOutputTokens
	}
	expect([await limitOf('long'), await limitOf('long', 9), await limitOf('pulled')]).toEqual([32_000, 9, undefined])
	await removeProvider('writers')
})

test('a picture is enhanced, made, stored and listed among the jobs', async () => {
	const prompt = 'a woman reading a book'
	const image = await generateImage({ prompt, enhance: true, nodeId: 'n1', shotId: 's1', ratio: '16:9' })
	expect(await resolveAssetBytes(image.assetUrl)).toMatchObject({ bytes: Buffer.from([1, 2]) })
	expect(image).toMatchObject({ model: 'studio-paint', providerId: 'studio', mimeType: 'image/png' })
	expect(image).not.toHaveProperty('dataUrl')

	const asked = paint.mock.calls[0]?.[0]
	expect(asked).toEqual({ prompt: expect.stringMatching(/^Character study: Clean/), mode: 't2i', ratio: '16:9' })
	const { assetUrl, fileId } = image
	expect(await jobStore.get(image.jobId)).toMatchObject({
		type: 'image_gen',
		status: 'completed',
		progress: 100,
		nodeId: 'n1',
		modelId: 'studio-paint',
		input: { prompt: asked?.prompt, shotId: 's1', appliedSkills: ['enhance-prompt', 'scene-categories'] },
		result: { assetUrl, fileId, assetUrls: [assetUrl], fileIds: [fileId] },
	})
})

test('a picture that fails tells why, to its caller and in its job', async () => {
	paint.mockRejectedValueOnce(new Error('The vendor is on holiday'))
	await expect(generateImage({ prompt: 'x', nodeId: 'failing' })).rejects.toThrow('The vendor is on holiday')
	const { rows } = await jobStore.list({ nodeId: 'failing' })
	expect(rows).toMatchObject([{ status: 'failed', error: 'The vendor is on holiday', finishedAt: expect.any(Number) }])
})

test('a picture that comes after its job was cancelled leaves the job so', async () => {
	paint.mockImplementationOnce(async () => {
		const job = (await jobStore.list({ nodeId: 'cancelled' })).rows[0]
		await jobStore.update(job?.id ?? '', { status: 'failed', error: 'Cancelled' })
		return { bytes: Uint8Array.of(1), mimeType: 'image/png' }
	})
	const { jobId } = await generateImage({ prompt: 'x', nodeId: 'cancelled' })
	expect(await jobStore.get(jobId)).toMatchObject({ status: 'failed', error: 'Cancelled' })
})

test('assets go before inline references; addresses are sent only where there is one', async () => {
	const first = await storeGeneratedAsset(Uint8Array.of(7), 'image/png')
	const second = await storeGeneratedAsset(Uint8Array.of(8), 'image/png')
	const inline = Buffer.from([9]).toString('base64')
	const refAssetUrls = [first.assetUrl, second.assetUrl]
	const refImages = [Buffer.from([7]), Buffer.from([8])]
	expect(await resolveReferenceImages({ refAssetUrls, refImages: [inline] })).toEqual({ refImages, mode: 'i2i' })
	const refImageUrls = [undefined, 'https://bucket/8']
	expect(await resolveReferenceImages({ refAssetUrls }, async () => refImageUrls)).toEqual({
		refImages,
		refImageUrls,
		mode: 'i2i',
	})
	expect(await resolveReferenceImages({ refAssetUrls: [], refImages: [inline] })).toEqual({
		refImages: [Buffer.from([9])],
		mode: 'i2i',
	})
})

test.each([
	[{}, 'studio-write'],
	[{ model: 'other' }, 'other'],
	[{ providerId: 'studio' }, 'studio-write'],
])('text with %j is written by %s', async (choice, model) => {
	write.mockResolvedValueOnce({ text: '<think>Well…</THINK > Hello. ', stopReason: 'stop' })
	expect(await generateText({ prompt: 'Hi', temperature: 0, ...choice })).toEqual({
		text: 'Hello.',
		model,
		stopReason: 'stop',
	})
	expect(write).toHaveBeenCalledWith({ prompt: 'Hi', temperature: 0 })
	expect(models).toEqual([model])
})

test('text needs a prompt or a message', () => {
	const refusal = { issues: [{ message: 'either prompt or messages is required' }] }
	expect(TextGeneration.safeParse({ prompt: '', messages: [] }).error).toMatchObject(refusal)
	expect(TextGeneration.safeParse({ messages: [{ role: 'user', content: '' }] }).success).toBe(true)
})

test('a brief becomes a graph', async () => {
	const text = '<think>{}</think>Here:\n```json\n{"title": " ", "shots": [{"id": "s1", "heading": "Dawn"},],}\n```'
	write.mockResolvedValueOnce({ text })
	const { title, ops } = await generateGraph({ prompt: 'A film' })
	expect(write.mock.calls[0]?.[0].prompt).toBe('Brief: A film')
	expect([title, ops]).toMatchObject(['A film', [{ op: 'add_node', tempId: 's1', node: { label: 'Dawn' } }]])
})

test.each([
	['I would rather not.', 'Model did not return a valid JSON shot list'],
	['{"title": "Empty", "shots": {}}', 'Model returned no shots'],
	['{"shots": [null, {"kind": "image"}]}', 'Model returned no shots'],
])('an answer without shots is told: %s', async (text, message) => {
	write.mockResolvedValueOnce({ text })
	await expect(generateGraph({ prompt: 'A film' })).rejects.toThrow(message)
})

test('without a provider nothing can be made, and the message says where to add one', async () => {
	await removeProvider('studio')
	await expect(generateImage({ prompt: 'x' })).rejects.toThrow(
		'No provider configured — add one in Provider settings first',
	)
})
