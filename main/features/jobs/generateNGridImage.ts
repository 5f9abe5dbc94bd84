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

/** Makes one image from several others, and waits for it. */
export async function generateNGridImage({
	jobId,
	nodeId,
	...input
}: ComposedImageRequest): Promise<{ jobId: string; result: GeneratedImage }> {
	const result = await orderImage({ jobId, nodeId, input: { ...input } })
	return { jobId: result.jobId, result }
}

/**
 * Redraws `upstreamAssetUrl` in a style. That picture is also among `refAssetUrls`; the field only keeps it in the
 * job's record.
 */
export const generateStyleImage = (request: ComposedImageRequest & { upstreamAssetUrl: string | null }) =>
	generateNGridImage(request)
