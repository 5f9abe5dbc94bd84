import sharp, { type Sharp } from 'sharp'
import { expect, test } from 'vitest'
import { resolveReferenceImages } from './referenceImages'
import { storeGeneratedAsset } from './storeAsset'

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

test('a panorama goes as large as vendors take it, never by the address of the whole', async () => {
	const create = { width: 12_000, height: 300, channels: 3, background: 'teal' } as const
	const panorama = await storeGeneratedAsset(await sharp({ create }).jpeg().toBuffer(), 'image/jpeg')
	const request = await resolveReferenceImages({ refAssetUrls: [panorama.assetUrl] }, async () => ['https://bucket/p'])
	expect(request.refImageUrls).toBeUndefined()
	expect(await sharp(request.refImages![0]).metadata()).toMatchObject({ format: 'jpeg', width: 6000, height: 150 })
})

const lying = (photo: Sharp) => photo.rotate(270).withMetadata({ orientation: 6 }).jpeg().toBuffer()

/** Changes the last coefficient of the JPEG's scan from 63 to 0, as some phones write it. */
function withOddScan(jpeg: Buffer): Buffer {
	const scan = jpeg.indexOf(Buffer.of(0xff, 0xda))
	jpeg[scan + jpeg.readUInt16BE(scan + 2)] = 0
	return jpeg
}

test.each<[string, (photo: Sharp) => Promise<Buffer>]>([
	['a JPEG on its head', (photo) => photo.rotate(180).withMetadata({ orientation: 3 }).jpeg().toBuffer()],
	['a JPEG that lies', lying],
	['a JPEG that lies and has an odd header', async (photo) => withOddScan(await lying(photo))],
	['a PNG that lies', (photo) => photo.rotate(90).withMetadata({ orientation: 8 }).png().toBuffer()],
	['a JPEG in the colours of print', (photo) => photo.toColourspace('cmyk').jpeg().toBuffer()],
])('%s goes out as people see it, never by its address', async (_what, store) => {
	const half = { width: 20, height: 20, channels: 3 } as const
	const red = await sharp({ create: { ...half, background: 'red' } })
		.png()
		.toBuffer()
	const photo = sharp(red).extend({ bottom: 20, background: 'blue' })
	const { assetUrl } = await storeGeneratedAsset(await store(sharp(await photo.toBuffer())), 'image/jpeg')
	const request = await resolveReferenceImages({ refAssetUrls: [assetUrl] }, async () => ['https://bucket/p'])
	expect(request.refImageUrls).toBeUndefined()
	const sent = sharp(request.refImages![0])
	expect(await sent.metadata()).toMatchObject({ width: 20, height: 40, space: 'srgb' })
	const [r = 0, , b = 0] = await sent.raw().toBuffer()
	expect(r).toBeGreaterThan(b + 100)
})
