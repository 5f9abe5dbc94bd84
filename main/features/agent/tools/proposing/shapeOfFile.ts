import { type Asset, isAssetUrl } from '#shared'
import { resolveAssetBytes } from '../../../assets/assetBytes'
import { loadSharp } from '../../../assets/resizedAsset'
import { probeAsset } from '../video/assetArgs'

const LONGEST_MS = 5000

/** The width and height of a picture or film as people see it; `undefined` where it can't be read. */
export async function shapeOfFile({ assetUrl, kind }: Asset): Promise<{ width: number; height: number } | undefined> {
	try {
		if (kind === 'image') {
			const sharp = await loadSharp()
			const { bytes } = await resolveAssetBytes(assetUrl)
			return (await sharp(bytes).metadata()).autoOrient
		}
		// A film in a bucket would be loaded whole.
		return isAssetUrl(assetUrl) ? await probeAsset(assetUrl, AbortSignal.timeout(LONGEST_MS)) : undefined
	} catch {
		return undefined
	}
}
