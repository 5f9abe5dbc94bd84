import type { Sharp } from 'sharp'
import { fewAtOnce, mimeForName } from '#shared'
import { resolveAssetBytes, sniffMimeType } from './assetBytes'
import { drawInTurn, loadSharp } from './resizedAsset'
import { storeGeneratedAsset } from './storeAsset'

/** Some vendors refuse pictures with a longer side, such as panoramas. */
const LONGEST_SIDE_PX = 6000
/** Some vendors refuse larger files. */
const MOST_BYTES = 5_000_000
/**
 * The limit for all pictures of an order together. Vendors accept requests of 64 MB, and base64 makes the pictures a
 * third larger.
 */
const MOST_BYTES_TOGETHER = 45_000_000
const FORMATS = ['png', 'jpeg']
/** An SVG is drawn with this longer side, because many logos would be tiny at their own size. */
const DRAWN_SIDE_PX = 2000

/**
 * Converts two pictures at once. `drawInTurn` allows three tasks, so that leaves room for the small copies that the
 * canvas shows.
 */
const convertInTurn = fewAtOnce(2)

export interface PictureForVendor {
	bytes: Uint8Array
	/** Vendors may refuse the original file or show it wrongly, so its URL must not be sent. */
	isUnfit?: boolean
}

/**
 * Reads a picture for a vendor, and converts it if vendors may refuse it or show it wrongly. `count` is the number of
 * pictures in the order. The more there are, the smaller each file has to be.
 */
export async function readPictureForVendor(reference: string, count: number): Promise<PictureForVendor> {
	const { bytes } = await resolveAssetBytes(reference)
	const convert = () => drawInTurn(() => fitForVendor(bytes, Math.min(MOST_BYTES, MOST_BYTES_TOGETHER / count)))
	// A picture that can't be read here is sent as it is, because the vendor may be able to read it.
	return await convertInTurn(convert).catch(() => ({ bytes }))
}

/**
 * Like `readPictureForVendor`, for vendors that download the file. Returns the URL of a new asset if the picture had to
 * be converted, and otherwise the given reference.
 */
export async function lendFile(reference: string): Promise<string> {
	// The address of a file in a bucket ends with a signature, which would hide the extension.
	const name = URL.canParse(reference) ? new URL(reference).pathname : reference
	if (!mimeForName(name).startsWith('image/')) return reference
	// A file elsewhere on the web can't be read here, but the vendor can download it.
	const picture = await readPictureForVendor(reference, 1).catch(() => undefined)
	if (!picture?.isUnfit) return reference
	return (await storeGeneratedAsset(picture.bytes, sniffMimeType(picture.bytes))).assetUrl
}

/**
 * Converts a picture that is too large, in an unusual format, stored rotated, or in print colours (CMYK), because some
 * vendors can't handle these.
 */
async function fitForVendor(bytes: Uint8Array, mostBytes: number): Promise<PictureForVendor> {
	const sharp = await loadSharp()
	// By default, `sharp` would refuse the headers that some phones write.
	const options = { failOn: 'none' } as const
	// By default, `sharp` would also refuse SVGs of a huge size, such as floor plans. They are drawn smaller here.
	const unlimited = sharp(bytes, { ...options, limitInputPixels: false })
	const { width, height, format, orientation = 1, space, hasAlpha } = await unlimited.metadata()
	const longestSide = Math.max(width, height)
	const isUnfit =
		!FORMATS.includes(format) ||
		longestSide > LONGEST_SIDE_PX ||
		bytes.length > MOST_BYTES ||
		orientation !== 1 ||
		space === 'cmyk'
	if (!isUnfit && bytes.length <= mostBytes) return { bytes }
	const density = format === 'svg' ? await densityFor(bytes, longestSide) : undefined
	const picture = sharp(bytes, { ...options, density }).autoOrient()
	const isSeeThrough = hasAlpha && !(await picture.stats()).isOpaque
	// By default, `sharp` would store the colours of a JPEG at half the resolution.
	const converted = isSeeThrough ? picture.png() : picture.jpeg({ quality: 90, chromaSubsampling: '4:4:4' })
	return { bytes: await shrink(converted, mostBytes), isUnfit }
}

/**
 * The density at which `sharp` draws an SVG about `DRAWN_SIDE_PX` large. At a density of 72 the SVG has its own size.
 */
async function densityFor(svg: Uint8Array, ownSidePx: number): Promise<number> {
	const sharp = await loadSharp()
	// Twice the density makes an SVG twice as large, or four times if it gives its size in millimetres. So the effect is
	// measured first.
	const { width, height } = await sharp(svg, { density: 144, limitInputPixels: false }).metadata()
	const power = Math.round(Math.log2(Math.max(width, height) / ownSidePx))
	return Math.min(72 * (DRAWN_SIDE_PX / ownSidePx) ** (1 / power), 100_000)
}

/** Makes the picture smaller until its file has at most `mostBytes`. */
async function shrink(picture: Sharp, mostBytes: number, sidePx = LONGEST_SIDE_PX): Promise<Uint8Array> {
	const sized = picture.clone().resize(sidePx, sidePx, { fit: 'inside', withoutEnlargement: true })
	const { data, info } = await sized.toBuffer({ resolveWithObject: true })
	if (data.length <= mostBytes) return data
	// The aim is 90 % of the limit, because a smaller photo needs more bytes for each pixel.
	const share = Math.sqrt((0.9 * mostBytes) / data.length)
	return await shrink(picture, mostBytes, Math.floor(share * Math.max(info.width, info.height)))
}
