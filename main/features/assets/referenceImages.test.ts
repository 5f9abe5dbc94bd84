/*
 * Checks in which form reference pictures go out: as bytes, converted where vendors might refuse
 * or misread the original, and with addresses only where the stored file itself is fit. Most tests
 * draw a picture with `sharp`, store it as an asset and pass it to `resolveReferenceImages`,
 * together with a function that stands in for signing and returns fixed addresses. Reading the
 * sent bytes with `sharp` again then shows what a vendor would get.
 */
import sharp, { type Sharp, type SharpOptions } from 'sharp'
import { expect, test } from 'vitest'
import { resolveReferenceImages } from './referenceImages'
import { storeGeneratedAsset } from './storeAsset'

test('assets go before inline references; addresses are sent only where there is one', async () => {
	// A single byte is no picture that `sharp` could read, so this also shows that unreadable
	// files go out unchanged.
	const first = await storeGeneratedAsset(Uint8Array.of(7), 'image/png')
	const second = await storeGeneratedAsset(Uint8Array.of(8), 'image/png')
	const inline = Buffer.from([9]).toString('base64')
	const refAssetUrls = [first.assetUrl, second.assetUrl]
	const refImages = [Buffer.from([7]), Buffer.from([8])]
	// The inline 9 is missing from the result: assets replace inline references and aren't joined
	// with them.
	expect(await resolveReferenceImages({ refAssetUrls, refImages: [inline] })).toEqual({ refImages, mode: 'i2i' })
	// The gap stays in the list, so that each address keeps the position of its picture.
	const refImageUrls = [undefined, 'https://bucket/8']
	expect(await resolveReferenceImages({ refAssetUrls }, async () => refImageUrls)).toEqual({
		refImages,
		refImageUrls,
		mode: 'i2i',
	})
	// An empty list counts as no assets, so the inline picture is used.
	expect(await resolveReferenceImages({ refAssetUrls: [], refImages: [inline] })).toEqual({
		refImages: [Buffer.from([9])],
		mode: 'i2i',
	})
})

test('a panorama goes as large as vendors take it, never by the address of the whole', async () => {
	const create = { width: 12_000, height: 300, channels: 3, background: 'teal' } as const
	const panorama = await storeGeneratedAsset(await sharp({ create }).jpeg().toBuffer(), 'image/jpeg')
	const request = await resolveReferenceImages({ refAssetUrls: [panorama.assetUrl] }, async () => ['https://bucket/p'])
	// The address would lead to the file that is 12,000 pixels wide. Without any usable address
	// the whole field is left out.
	expect(request.refImageUrls).toBeUndefined()
	// The longer side is halved from 12,000 to 6000, and so the height goes from 300 to 150.
	expect(await sharp(request.refImages![0]).metadata()).toMatchObject({ format: 'jpeg', width: 6000, height: 150 })
})

/**
 * The area around the circle is transparent, so a drawing has to stay a PNG. With only a width
 * given, the `viewBox` sets the height.
 */
const drawing = (size: string) =>
	Buffer.from(
		`<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 60 30"><circle cx="30" cy="15" r="9"/></svg>`,
	)

/** A picture of noise. Its file is as large as that of a photo with many details. */
const detailed = (size: number) =>
	sharp({
		create: { width: size, height: size, channels: 3, noise: { type: 'gaussian', mean: 128, sigma: 30 } },
	} as SharpOptions)

// The heavy PNG has an alpha channel but is opaque everywhere, so it may become a JPEG, while the
// half transparent one may not. The logo of 60 pixels needs a density of 72 × 2000 / 60 = 2400 to
// be 2000 wide. In millimetres the size grows with the square of the density, and rounding is
// allowed for: `closeTo` with -1 accepts less than 5 pixels of difference.
test.each<[string, () => Buffer | Promise<Buffer>, object]>([
	['a heavy PNG', () => detailed(1400).ensureAlpha().png().toBuffer(), { format: 'jpeg', width: 1400 }],
	['a heavy cut-out', () => detailed(1400).ensureAlpha(0.5).png().toBuffer(), { format: 'png', hasAlpha: true }],
	['a WebP', () => detailed(40).webp().toBuffer(), { format: 'jpeg', width: 40 }],
	['an AVIF', () => detailed(40).avif().toBuffer(), { format: 'jpeg', width: 40 }],
	['a GIF', () => detailed(40).gif().toBuffer(), { format: 'jpeg', width: 40 }],
	['a TIFF', () => detailed(40).tiff().toBuffer(), { format: 'jpeg', width: 40 }],
	['a logo', () => drawing('width="60"'), { format: 'png', width: 2000, hasAlpha: true }],
	['a plan at its real size', () => drawing('width="30000"'), { format: 'png', width: 2000 }],
	[
		'a logo in millimetres',
		() => drawing('width="60mm" height="30mm"'),
		{ format: 'png', width: expect.closeTo(2000, -1), hasAlpha: true },
	],
])('%s goes out in a format and weight that every vendor takes', async (_what, make, expected) => {
	const { assetUrl } = await storeGeneratedAsset(await make(), 'image/png')
	const request = await resolveReferenceImages({ refAssetUrls: [assetUrl] }, async () => ['https://bucket/p'])
	expect(request.refImageUrls).toBeUndefined()
	const [sent] = request.refImages!
	expect(sent!.length).toBeLessThan(5_000_000)
	const facts = await sharp(sent).metadata()
	expect(facts).toMatchObject(expected)
	// With `4:2:0`, the usual default, colours would be stored at half the resolution.
	if (facts.format === 'jpeg') expect(facts.chromaSubsampling).toBe('4:4:4')
})

test('many photos fit into one order, and those with an address can still be fetched whole', async () => {
	const photo = await detailed(1700).jpeg({ quality: 98 }).toBuffer()
	const { assetUrl } = await storeGeneratedAsset(photo, 'image/jpeg')
	// With 18 pictures each may have 45,000,000 / 18 = 2,500,000 bytes, so these are made smaller.
	// Each original is still fit on its own, which is why its address stays.
	const refAssetUrls = Array(18).fill(assetUrl)
	const refImageUrls = Array(18).fill('https://bucket/p')
	const request = await resolveReferenceImages({ refAssetUrls }, async () => refImageUrls)
	// 48,000,000 bytes become 64,000,000 in base64. The originals have to exceed that, or the test
	// would prove nothing.
	expect(18 * photo.length).toBeGreaterThan(48_000_000)
	expect(Buffer.concat(request.refImages!).length).toBeLessThan(48_000_000)
	expect(request.refImageUrls).toEqual(refImageUrls)
})

/**
 * The pixels are turned by 270 degrees, and orientation 6 tells viewers to turn them by another
 * 90, which makes the picture upright again.
 */
const lying = (photo: Sharp) => photo.rotate(270).withMetadata({ orientation: 6 }).jpeg().toBuffer()

/** Changes the last coefficient of the JPEG's scan from 63 to 0, as some phones write it. */
function withOddScan(jpeg: Buffer): Buffer {
	const scan = jpeg.indexOf(Buffer.of(0xff, 0xda))
	// The two bytes after the marker hold the length of the segment, counted from themselves. Its
	// last byte is therefore at `scan + length + 1`, and the coefficient is the one before it. The
	// buffer is changed in place.
	jpeg[scan + jpeg.readUInt16BE(scan + 2)] = 0
	return jpeg
}

// Each turn of the pixels is paired with the orientation that undoes it: 180 degrees with 3, 270
// with 6, and 90 with 8.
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
	// The photo is written out and opened anew, because `sharp` runs the steps of one pipeline in
	// its own order, and the turn has to apply to the finished picture.
	const { assetUrl } = await storeGeneratedAsset(await store(sharp(await photo.toBuffer())), 'image/jpeg')
	const request = await resolveReferenceImages({ refAssetUrls: [assetUrl] }, async () => ['https://bucket/p'])
	expect(request.refImageUrls).toBeUndefined()
	const sent = sharp(request.refImages![0])
	expect(await sent.metadata()).toMatchObject({ width: 20, height: 40, space: 'srgb' })
	// The first three values are red, green and blue of the top left pixel. Size alone couldn't
	// tell an upright picture from one on its head, which would begin with blue.
	const [r = 0, , b = 0] = await sent.raw().toBuffer()
	expect(r).toBeGreaterThan(b + 100)
})
