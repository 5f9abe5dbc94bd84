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

/** One image from several others, for a caller that waits for it. */
export async function generateNGridImage({
	jobId,
	nodeId,
	...input
}: ComposedImageRequest): Promise<{ jobId: string; result: GeneratedImage }> {
	const result = await orderImage({ jobId, nodeId, input: { ...input } })
	return { jobId: result.jobId, result }
}

/** The style's own image is among the references; the job only keeps its address. */
export const generateStyleImage = (request: ComposedImageRequest & { upstreamAssetUrl: string | null }) =>
	generateNGridImage(request)
