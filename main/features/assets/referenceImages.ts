/*
 * Turns the references of an image request into picture bytes and picks the mode. Stored assets
 * win over Base64 pictures and can also bring signed URLs; with neither, the mode is `t2i`.
 */
import type { ImageRequest } from '#ai'
import { ifSoonSigned, signGenerationRefs } from './generationRefs'
import { readPictureForVendor } from './pictureForVendor'

export interface ImageReferences {
	refAssetUrls?: string[]
	/** Base64; passed over when there are `refAssetUrls`. */
	refImages?: string[]
}

/** The fields of an image request that depend on its reference pictures. */
export type ReferenceImages = Pick<ImageRequest, 'refImages' | 'refImageUrls' | 'mode'>

export async function resolveReferenceImages(
	{ refAssetUrls = [], refImages = [] }: ImageReferences,
	signReferences = signGenerationRefs,
): Promise<ReferenceImages> {
	if (refAssetUrls.length > 0) {
		const [assets, urls] = await Promise.all([
			Promise.all(refAssetUrls.map((url) => readPictureForVendor(url, refAssetUrls.length))),
			ifSoonSigned(signReferences(refAssetUrls)),
		])
		// An unfit picture leaves a gap, so that positions still match `refImages`: with the
		// second of two unfit, this is `[url, undefined]`.
		const refImageUrls = urls.map((url, index) => (assets[index]?.isUnfit ? undefined : url))
		return {
			refImages: assets.map(({ bytes }) => bytes),
			...(refImageUrls.some(Boolean) && { refImageUrls }),
			mode: 'i2i',
		}
	}
	if (refImages.length === 0) return { mode: 't2i' }
	return { refImages: refImages.map((image) => Buffer.from(image, 'base64')), mode: 'i2i' }
}
