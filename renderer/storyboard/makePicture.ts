import { nearestShape, pixelSizeOf } from '#shared'
import { IMAGE_RATIOS } from '../canvas/schemas/nodeDataSchemas'
import { ipcClient } from '../core/ipcClient'
import type { ModelRef } from '../nodes/models'

type ImageRequest = Parameters<typeof ipcClient.ai.generateImage.invoke>[0]

export interface PictureRequest extends Omit<ImageRequest, 'providerId' | 'model' | 'chosenRatio'> {
	/** "16:9", or a size such as "1536x1024" */
	ratio: string
	/** Nothing: whoever serves pictures. */
	model?: ModelRef
}

/** Answers the picture's address. */
export async function makePicture({ model, ratio, ...request }: PictureRequest): Promise<string> {
	const { providerId, modelId } = model ?? (await ipcClient.routes.resolve.invoke('text-to-image'))
	const size = pixelSizeOf(ratio)
	const chosenRatio = size ? nearestShape(size, IMAGE_RATIOS) : ratio
	const made = await ipcClient.ai.generateImage.invoke({ ...request, ratio, chosenRatio, providerId, model: modelId })
	return made.assetUrl
}
