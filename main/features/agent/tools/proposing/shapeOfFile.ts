import { type Asset, isAssetUrl } from '#shared'
import { resolveAssetBytes } from '../../../assets/assetBytes'
import { loadSharp } from '../../../assets/resizedAsset'
import { probeAsset } from '../video/assetArgs'

const LONGEST_MS = 5000

/** The displayed width and height of a picture or film; `undefined` for a film in a bucket, and if reading fails. */
export async function shapeOfFile({ assetUrl, kind }: Asset): Promise<{ width: number; height: number } | undefined> {
	try {
		if (kind === 'image') {
			const sharp = await loadSharp()
			const { bytes } = await resolveAssetBytes(assetUrl)
			return (await sharp(bytes).metadata()).autoOrient
		}
		// Only films on this computer are read, because one in a bucket would have to be downloaded whole.
		return isAssetUrl(assetUrl) ? await probeAsset(assetUrl, AbortSignal.timeout(LONGEST_MS)) : undefined
	} catch {
		return undefined
	}
}
