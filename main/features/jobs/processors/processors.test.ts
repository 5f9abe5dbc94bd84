/*
 * Checks how the input of several job types becomes a vendor request, and which provider and model
 * an order goes to. Some tests call the request builders directly, others take `resolve`,
 * `findMaker` or `buildReq` from `JOB_PROCESSORS`, so the route lookup runs as it does for a job.
 * Each test that needs a provider stores it under an id of its own. Replaced globals, added
 * adapters and the route are undone when their test finishes, because they would otherwise reach
 * the tests after it.
 */
import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import {
	ADAPTER_CATALOG,
	type LipsyncRequest,
	registerVendorAdapters,
	unregisterVendorAdapters,
	VendorRefusal,
} from '#ai'
import { openBucket } from '../../../../tests/app/buckets/openBucket'
import { resolveAssetBytes } from '../../assets/assetBytes'
import { storeGeneratedAsset } from '../../assets/storeAsset'
import { clearRoute, setRoute } from '../../providers/routes'
import { upsertProvider } from '../../providers/store'
import { buildImageRequest } from './buildImageRequest'
import { buildVideoRequest } from './buildVideoRequest'
import { JOB_PROCESSORS } from './jobProcessors'

const bytesOf = (text: string) => Uint8Array.from(Buffer.from(text))
const base64 = (text: string) => Buffer.from(text).toString('base64')

test('an image job asks for its count, and for an image from images where it has references', async () => {
	const { assetUrl } = await storeGeneratedAsset(bytesOf('ref'), 'image/png')
	const plain = { prompt: 'A', ratio: '16:9', refAssetUrls: [] }
	// `count` wins over `n`, so 4 images are asked for and not 2. With neither, the next check
	// expects 1.
	expect(await buildImageRequest({ ...plain, count: 4, n: 2 })).toMatchObject({ n: 4, mode: 't2i', ratio: '16:9' })
	expect(await buildImageRequest(plain)).toMatchObject({ n: 1 })
	const inline = await buildImageRequest({ ...plain, refImages: [base64('one'), base64('two')] })
	expect(inline).toMatchObject({ mode: 'i2i', refImages: [Buffer.from('one'), Buffer.from('two')] })
	// Where the input has both stored and inline references, only the stored one arrives.
	const stored = await buildImageRequest({ ...plain, refAssetUrls: [assetUrl], refImages: [base64('one')] })
	expect(stored).toMatchObject({ mode: 'i2i', refImages: [Buffer.from('ref')] })
})

test('a film is asked for where it is made, though nobody serves its task any more', async () => {
	const { resolve } = JOB_PROCESSORS.get('video_gen')!
	// A catalog adapter is registered under a made-up provider type, so no real type is involved.
	const filmer = { filmer: { video: ADAPTER_CATALOG.get('minimax')!.video! } }
	registerVendorAdapters(filmer)
	onTestFinished(() => unregisterVendorAdapters(filmer))
	await upsertProvider({ id: 'films', type: 'filmer', name: 'Films', apiKey: 'k', models: [] })
	// The provider lists no models, so an input that names only the provider finds nothing. Naming
	// the model as well is enough, as the next check shows.
	await expect(resolve({ providerId: 'films' })).rejects.toThrow('No route/model for task "text-to-video"')
	expect(await resolve({ providerId: 'films', model: 'old' })).toMatchObject({ providerId: 'films', modelId: 'old' })
})

// Each row has the model for words and the one expected once a picture is given. The last row's
// model takes both, so it stays.
test.each([
	['fal-ai/meshy/v6/text-to-3d', 'fal-ai/meshy/v6/image-to-3d'],
	['fal-ai/hyper3d/rodin/v2.5/text-to-3d/fast', 'fal-ai/hyper3d/rodin/v2.5/fast'],
	['fal-ai/trellis', 'fal-ai/trellis'],
])('with a picture, %s gives way to %s', async (model, expected) => {
	await upsertProvider({ id: 'fal', type: 'fal', apiKey: 'k' })
	const { assetUrl } = await storeGeneratedAsset(bytesOf('ref'), 'image/png')
	const { resolve, buildReq } = JOB_PROCESSORS.get('threed_gen')!
	const input = { prompt: 'A', model, providerId: 'fal', refImageUrl: assetUrl }
	expect(await resolve(input)).toMatchObject({ modelId: expected })
	expect(await resolve({ ...input, refImageUrl: '' })).toMatchObject({ modelId: model })
	// The way back: the picture model is named, but there is no picture. Only the first row's
	// picture model has `image-to-3d` in its name, so that row has to switch.
	const wordsAgain = { ...input, model: expected, refImageUrl: '' }
	expect(await resolve(wordsAgain)).toMatchObject({ modelId: expect.not.stringContaining('image-to-3d') })
	// The stored picture has no public URL here, so its bytes, the text `ref`, must arrive inside
	// a data URL.
	const refImageUrl = expect.stringMatching(/^data:.*;base64,cmVm$/)
	expect(await buildReq(input)).toEqual({ prompt: 'A', format: 'glb', refImageUrl })
})

test("a phone's portrait speaks upright, also one in a bucket", async () => {
	// The pixels are 40 wide and 20 high, and orientation 6 tells viewers to turn them by a
	// quarter. Upright, the picture is therefore 20 wide and 40 high, which both size checks
	// expect.
	const lying = sharp({ create: { width: 40, height: 20, channels: 3, background: 'red' } })
	const photo = await lying.withMetadata({ orientation: 6 }).jpeg().toBuffer()
	const [face, voice] = await Promise.all([
		storeGeneratedAsset(photo, 'image/jpeg'),
		storeGeneratedAsset(bytesOf('voice'), 'audio/mpeg'),
	])
	const { buildReq } = JOB_PROCESSORS.get('lipsync_gen')!
	const asked = (await buildReq({ refMedia: face.assetUrl, audio: voice.assetUrl })) as LipsyncRequest
	// The sound has no public URL, so it keeps its local address.
	expect(asked.audio).toBe(voice.assetUrl)
	const sizeOf = async ({ refMedia }: LipsyncRequest) => sharp((await resolveAssetBytes(refMedia)).bytes).metadata()
	expect(await sizeOf(asked)).toMatchObject({ width: 20, height: 40 })

	// The same photo now comes by a signed bucket URL. It must be turned too, although the vendor
	// could download the original.
	const { bucket, adapter } = await openBucket('oss')
	bucket.objects.set('me.jpg', { bytes: photo, type: 'image/jpeg' })
	const refMedia = await adapter.signGetUrl('me.jpg')
	const lent = (await buildReq({ refMedia, audio: voice.assetUrl })) as LipsyncRequest
	expect(await sizeOf(lent)).toMatchObject({ width: 20, height: 40 })
})

test('a video job sends images as bytes with their addresses, and videos and sounds by address', async () => {
	const reads: string[] = []
	// The fake reader returns the reference itself as bytes, so the expected request shows which
	// image landed in which field. It also notes the count that it was given.
	const read = async (reference: string, count: number) => {
		reads.push(`${reference} of ${count}`)
		return { bytes: bytesOf(reference) }
	}
	// References that start with `local` get no URL, like files that no bucket holds.
	const sign = async (references: string[]) =>
		references.map((reference) => (reference.startsWith('local') ? undefined : `https://${reference}`))
	const input = {
		prompt: 'A',
		mode: 'mref',
		imageAssetUrl: 'first',
		refAssetUrls: ['local', 'first', 7, ''],
		refVideoAssetUrls: ['film'],
		firstFrameImage: base64('inline'),
	}
	// The number 7 and the empty text are dropped from the references, and the inline frame is
	// ignored because `imageAssetUrl` is set. `toEqual` skips fields that are `undefined`, so the
	// unset size and duration needn't be listed.
	expect(await buildVideoRequest(input, read, sign)).toEqual({
		prompt: 'A',
		mode: 'mref',
		firstFrameImage: bytesOf('first'),
		firstFrameImageUrl: 'https://first',
		referenceImages: [bytesOf('local'), bytesOf('first')],
		referenceImageUrls: [undefined, 'https://first'],
		referenceVideoUrls: ['https://film'],
	})
	// Two reads for three uses, since `first` is both the frame and a reference. Sorting makes the
	// check independent of the order of the reads.
	expect(reads.sort()).toEqual(['first of 3', 'local of 3'])
	expect(await buildVideoRequest({ firstFrameImage: base64('inline') }, read, sign)).toEqual({
		prompt: '',
		firstFrameImage: Buffer.from('inline'),
	})
	// The count covers videos and sounds together: `local-1` and `local-2` make 2, while `film`
	// has a URL.
	const unreachable = { refVideoAssetUrls: ['local-1', 'film'], refAudioAssetUrls: ['local-2'] }
	await expect(buildVideoRequest(unreachable, read, sign)).rejects.toThrow(
		/^Reference video\/audio .* 2 currently cannot be fetched\. .* use only reference images\.$/,
	)
})

const refusedModel = (modelId: string, kind: 'gone' | 'closed' = 'gone') => ({
	modelId,
	refusal: new VendorRefusal(`${modelId}: ${kind}`, kind),
})

test('after a model that is gone its successors are asked, then the newest of the vendor’s list', async () => {
	// The versions must be compared as numbers: 2.10 is newer than 2.9, though it sorts before it
	// as text. `gpt-image-9-mini` has the highest number but is never expected.
	const listed = ['gpt-image-2.9-flare', 'gpt-image-2.10-flare', 'gpt-image-9-mini', 'gpt-image-2.6-flare']
	vi.stubGlobal('fetch', async () => Response.json({ data: listed.map((id) => ({ id })) }))
	onTestFinished(() => void vi.unstubAllGlobals())
	await upsertProvider({ id: 'gpt', type: 'openai', name: 'My OpenAI', apiKey: 'k' })
	const { resolve } = JOB_PROCESSORS.get('image_gen')!
	// `next` reads this array at each call, so every model pushed below counts as refused in the
	// following round.
	const refused = [refusedModel('gpt-image-2.6-flare')]
	const next = async () => (await resolve({ providerId: 'gpt' }, refused)).modelId
	// The first successor isn't in the vendor's list at all. Only after it is refused does the
	// list decide, newest first.
	for (const modelId of ['gpt-image-2.6-sunburst', 'gpt-image-2.10-flare', 'gpt-image-2.9-flare']) {
		expect(await next()).toBe(modelId)
		refused.push(refusedModel(modelId))
	}
	// The message names the model that was refused first, not the last one tried.
	await expect(next()).rejects.toThrow('My OpenAI no longer has the model "gpt-image-2.6-flare", and nothing takes')
	// The user can open this model in the account, so no other one is used.
	refused.push(refusedModel('x', 'closed'))
	await expect(next()).rejects.toThrow('x: closed')

	const pinned = { providerId: 'gpt', model: 'gpt-image-2.6-flare' }
	// Here the named model gives way without an error. The next check names its successor instead,
	// and that one is not replaced: the error only suggests another model.
	expect(await resolve(pinned, refused.slice(0, 1))).toMatchObject({ modelId: 'gpt-image-2.6-sunburst' })
	const chosen = { providerId: 'gpt', model: 'gpt-image-2.6-sunburst' }
	await expect(resolve(chosen, [refusedModel('gpt-image-2.6-sunburst')])).rejects.toThrow(
		'My OpenAI no longer has the model "gpt-image-2.6-sunburst". "gpt-image-2.6-flare" takes its place.',
	)
	// The same model that was replaced above when the input named it is not replaced when a route
	// sets it.
	await setRoute({ task: 'text-to-image', providerId: 'gpt', modelId: 'gpt-image-2.6-flare' })
	onTestFinished(() => clearRoute('text-to-image'))
	await expect(resolve({}, refused.slice(0, 1))).rejects.toThrow('takes its place')
})

test('the usual model for what is given is no choice of the user, so its successor takes over', async () => {
	await upsertProvider({ id: 'wan', type: 'dashscope', apiKey: 'k' })
	const { resolve, findMaker } = JOB_PROCESSORS.get('video_gen')!
	const film = { providerId: 'wan', mode: 'mref', refAssetUrls: ['picture'] }
	// The input names no model, so `findMaker` picks one from the mode and the reference. Passed
	// on as `agreed`, it must still not count as a model that the user chose.
	const agreed = await findMaker(film)
	const { modelId } = await resolve(film, [refusedModel(agreed.modelId)], agreed)
	expect(modelId).not.toBe(agreed.modelId)
})

test('behind an address that isn’t its vendor’s, others of the provider’s own list take its place, first those that are there', async () => {
	// The address lists `painter`, which the provider also has, and `unheard-of`, which it lacks
	// and which must never be chosen.
	vi.stubGlobal('fetch', async () => Response.json({ data: [{ id: 'painter' }, { id: 'unheard-of' }] }))
	onTestFinished(() => void vi.unstubAllGlobals())
	const models = ['old', 'sketcher', 'gpt-image-2.6-flare', 'painter'].map((modelId) => ({
		...{ modelId, caps: ['Image' as const], enabled: true },
	}))
	// This model stands first and can make images, but it also writes text. No check expects it as
	// a replacement.
	const writer = { modelId: 'writer', caps: ['Text' as const, 'Image' as const], enabled: true }
	const relay = { id: 'relay', type: 'openai', name: 'Gateway', apiKey: 'k', apiHost: 'https://relay.example/v1' }
	await upsertProvider({ ...relay, models: [writer, ...models] })
	const { resolve } = JOB_PROCESSORS.get('image_gen')!
	// `sketcher` stands before `painter` in the provider's list, but the address doesn't list it,
	// so `painter` wins both times.
	for (const gone of ['old', 'gpt-image-2.6-flare']) {
		expect(await resolve({ providerId: 'relay' }, [refusedModel(gone)])).toMatchObject({ modelId: 'painter' })
	}
	await expect(resolve({ providerId: 'relay', model: 'old' }, [refusedModel('old')])).rejects.toThrow(
		'Gateway no longer has the model "old". "painter" takes its place.',
	)
	// With `painter` refused too, `sketcher` gets its turn even though the address doesn't list
	// it.
	const allBut = ['old', 'painter', 'gpt-image-2.6-flare'].map((modelId) => refusedModel(modelId))
	expect(await resolve({ providerId: 'relay' }, allBut)).toMatchObject({ modelId: 'sketcher' })
	// Only `writer` is left now, and the order fails rather than going to it.
	const all = [...allBut, refusedModel('sketcher')]
	await expect(resolve({ providerId: 'relay' }, all)).rejects.toThrow('nothing takes its place')
})
