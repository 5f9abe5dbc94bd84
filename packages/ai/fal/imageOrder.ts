import { nearestShape } from '#shared'
import type { ImageRequest } from '../contract'
import { imageDataUrl, referenceMime } from '../http'
import { imageCount } from '../imageAdapter'
import { RATIOS } from './record'

const LONGEST_SIDE_PX = 2048

/** A size of this ratio. Its sides are multiples of 16, and it has no more pixels than a square of this resolution. */
function falImageSize(ratio: string, resolution = '1K'): { width: number; height: number } {
	const [width = 16, height = 16] = ratio.split(':').map((side) => Number(side) * 16)
	const square = resolution === '2K' ? 2048 : 1024
	const steps = Math.floor(Math.min(square / Math.sqrt(width * height), LONGEST_SIDE_PX / Math.max(width, height)))
	return { width: width * steps, height: height * steps }
}

export async function falImageOrder(modelId: string, request: ImageRequest): Promise<object> {
	const { prompt, refImages = [], refImageUrls, resolution } = request
	const ratio = request.ratio ?? (await ratioOf(refImages[0]))
	const pictures = refImages.map((bytes, index) => refImageUrls?.[index] || imageDataUrl(bytes, referenceMime(bytes)))
	return {
		prompt,
		num_images: imageCount(request),
		// Without `image_size` every picture would be 4:3.
		image_size: falImageSize(ratio, resolution),
		...(pictures.length > 0 && { image_urls: pictures }),
		// Otherwise the model would rewrite the prompt.
		...(/\/klein\//.test(modelId) && { enable_prompt_expansion: false }),
	}
}

/** The known ratio that is nearest to the picture's own, or 1:1 without a picture. */
async function ratioOf(picture?: Uint8Array): Promise<string> {
	if (!picture) return '1:1'
	const { default: sharp } = await import('sharp')
	const { autoOrient } = await sharp(picture).metadata()
	return nearestShape(autoOrient, RATIOS)
}
