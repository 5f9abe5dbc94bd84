import { type GeneratedImage, orderImage } from './generateImage'

export interface ComposedImageRequest {
	jobId?: string
	nodeId?: string
	prompt: string
	styleLine?: string
	ratio: string
	chosenRatio?: string
	resolution: string
	providerId?: string
	model?: string
	refAssetUrls: string[]
}

/** Makes one image from the pictures in `refAssetUrls`, and waits for it. */
export async function generateNGridImage({
	jobId,
	nodeId,
	...input
}: ComposedImageRequest): Promise<{ jobId: string; result: GeneratedImage }> {
	const result = await orderImage({ jobId, nodeId, input: { ...input } })
	return { jobId: result.jobId, result }
}

/**
 * Redraws a picture in a style. The caller also puts that picture into `refAssetUrls`, which the vendor gets.
 * `upstreamAssetUrl` only shows in the job's record which picture was redrawn.
 */
export const generateStyleImage = (request: ComposedImageRequest & { upstreamAssetUrl: string | null }) =>
	generateNGridImage(request)
