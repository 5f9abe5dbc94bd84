import { mimeForName } from '#shared'
import { resolveAssetBytes, sniffMimeType } from './assetBytes'
import { loadSharp } from './resizedAsset'
import { storeGeneratedAsset } from './storeAsset'

/** Some vendors refuse pictures with a longer side, such as panoramas. */
const LONGEST_SIDE_PX = 6000

export interface PictureForVendor {
	bytes: Uint8Array
	/** The picture was converted, so the file at its URL is a different one. */
	isRemade?: boolean
}

/** Reads a picture for a vendor, and converts it if it is too large, stored rotated, or in print colours. */
export async function readPictureForVendor(reference: string): Promise<PictureForVendor> {
	const { bytes } = await resolveAssetBytes(reference)
	// A picture that can't be read here is sent as it is, because the vendor may be able to read it.
	const remade = await remake(bytes).catch(() => undefined)
	return remade ? { bytes: remade, isRemade: true } : { bytes }
}

/**
 * Like `readPictureForVendor`, for vendors that download the file. Returns the URL of a new asset if the picture had to
 * be converted, and otherwise the given reference.
 */
export async function lendFile(reference: string): Promise<string> {
	if (!mimeForName(reference).startsWith('image/')) return reference
	// A file elsewhere on the web can't be read here, but the vendor can download it.
	const picture = await readPictureForVendor(reference).catch(() => undefined)
	if (!picture?.isRemade) return reference
	return (await storeGeneratedAsset(picture.bytes, sniffMimeType(picture.bytes))).assetUrl
}

/**
 * Converts a picture that is too large, stored rotated, or in print colours (CMYK), because some vendors can't handle
 * these. `undefined` if no conversion is needed.
 */
async function remake(bytes: Uint8Array): Promise<Uint8Array | undefined> {
	const sharp = await loadSharp()
	// By default, `sharp` would refuse the headers that some phones write.
	const picture = sharp(bytes, { failOn: 'none' })
	const { width, height, orientation = 1, space } = await picture.metadata()
	if (Math.max(width, height) <= LONGEST_SIDE_PX && orientation === 1 && space !== 'cmyk') return undefined
	const upright = picture.autoOrient()
	return await upright.resize(LONGEST_SIDE_PX, LONGEST_SIDE_PX, { fit: 'inside', withoutEnlargement: true }).toBuffer()
}
