import { type GeneratedImage, generateImage } from './generateImage'
import { runSyncJob } from './syncJob'

export interface ComposedImageRequest {
	jobId?: string
	nodeId?: string
	prompt: string
	ratio: string
	chosenRatio?: string
	resolution: string
	providerId?: string
	model?: string
	refAssetUrls: string[]
}

/** One image from several others. The caller waits for it, and it is listed as a job of its own. */
export const generateNGridImage = (
	{ jobId, ...request }: ComposedImageRequest,
	deps = { generateImage },
): Promise<{ jobId: string; result: GeneratedImage }> => {
	const { nodeId, prompt, model, providerId, refAssetUrls, ratio, chosenRatio, resolution } = request
	return runSyncJob('image_gen', { ...request }, { jobId, nodeId }, (_report, signal) =>
		deps.generateImage({ prompt, model, providerId, refAssetUrls, ratio, chosenRatio, resolution }, signal),
	)
}

/** The style's own image is among the references; the job only keeps its address. */
export const generateStyleImage = (request: ComposedImageRequest & { upstreamAssetUrl: string | null }) =>
	generateNGridImage(request)
