import { resolveAssetBytes } from './assetBytes'
import { loadSharp } from './resizedAsset'

/** Some vendors refuse pictures with a longer side: panoramas, and what the finest phones take. */
const LONGEST_SIDE_PX = 6000

export interface LentPicture {
	bytes: Uint8Array
	/** The file itself is larger, also at its public address. */
	isReduced?: boolean
}

/** A picture as vendors take it. */
export async function readLentPicture(reference: string): Promise<LentPicture> {
	const { bytes } = await resolveAssetBytes(reference)
	// What can't be read here may be a picture to its vendor.
	const reduced = await reduce(bytes).catch(() => undefined)
	return reduced ? { bytes: reduced, isReduced: true } : { bytes }
}

/** Nothing when it is small enough. */
async function reduce(bytes: Uint8Array): Promise<Uint8Array | undefined> {
	const sharp = await loadSharp()
	const picture = sharp(bytes)
	const { width, height } = await picture.metadata()
	if (Math.max(width, height) <= LONGEST_SIDE_PX) return undefined
	return await picture.autoOrient().resize(LONGEST_SIDE_PX, LONGEST_SIDE_PX, { fit: 'inside' }).toBuffer()
}
