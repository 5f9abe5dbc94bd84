import { mimeForName } from '#shared'
import { resolveAssetBytes, sniffMimeType } from './assetBytes'
import { loadSharp } from './resizedAsset'
import { storeGeneratedAsset } from './storeAsset'

/** Some vendors refuse pictures with a longer side: panoramas, and what the finest phones take. */
const LONGEST_SIDE_PX = 6000

export interface LentPicture {
	bytes: Uint8Array
	/** The file itself is another one, also at its public address. */
	isRemade?: boolean
}

/** A picture as vendors take it. */
export async function readLentPicture(reference: string): Promise<LentPicture> {
	const { bytes } = await resolveAssetBytes(reference)
	// What can't be read here may be a picture to its vendor.
	const remade = await remake(bytes).catch(() => undefined)
	return remade ? { bytes: remade, isRemade: true } : { bytes }
}

/** The same for who fetches it: a file of its own where that has to be another one. Films stay as they are. */
export async function lendFile(reference: string): Promise<string> {
	if (!mimeForName(reference).startsWith('image/')) return reference
	// What lies elsewhere in the web can be fetched there.
	const picture = await readLentPicture(reference).catch(() => undefined)
	if (!picture?.isRemade) return reference
	return (await storeGeneratedAsset(picture.bytes, sniffMimeType(picture.bytes))).assetUrl
}

/** Nothing when vendors see the file as people do: few turn a photo that is stored lying down, or know print's colours. */
async function remake(bytes: Uint8Array): Promise<Uint8Array | undefined> {
	const sharp = await loadSharp()
	// Some phones write headers that it would complain of.
	const picture = sharp(bytes, { failOn: 'none' })
	const { width, height, orientation = 1, space } = await picture.metadata()
	if (Math.max(width, height) <= LONGEST_SIDE_PX && orientation === 1 && space !== 'cmyk') return undefined
	const upright = picture.autoOrient()
	return await upright.resize(LONGEST_SIDE_PX, LONGEST_SIDE_PX, { fit: 'inside', withoutEnlargement: true }).toBuffer()
}
