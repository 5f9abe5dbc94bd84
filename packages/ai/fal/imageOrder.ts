import { nearestShape } from '#shared'
import type { ImageRequest } from '../contract'
import { imageDataUrl, referenceMime } from '../http'
import { imageCount } from '../imageAdapter'
import { RATIOS } from './record'

const LONGEST_SIDE_PX = 2048

/** The largest size of this shape whose sides are multiples of 16, with no more pixels than a square of that name. */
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
		// Left out, each picture is 4:3.
		image_size: falImageSize(ratio, resolution),
		...(pictures.length > 0 && { image_urls: pictures }),
		// It would write another prompt.
		...(/\/klein\//.test(modelId) && { enable_prompt_expansion: false }),
	}
}

/** What is made after a picture keeps its shape, where nobody has chosen one. */
async function ratioOf(picture?: Uint8Array): Promise<string> {
	if (!picture) return '1:1'
	const { default: sharp } = await import('sharp')
	const { autoOrient } = await sharp(picture).metadata()
	return nearestShape(autoOrient, RATIOS)
}
