import { nearestShape, pixelSizeOf, TASK_BY_JOB_TYPE } from '#shared'
import { ipcClient } from '../core/ipcClient'
import type { ModelRef } from '../nodes/models'
import { inStyle } from './storyMaterial'

/** For plugins, which know only these; what others take is fitted to the model. */
const SHAPES = ['1:1', '16:9', '9:16', '4:3', '3:4', '3:2', '2:3', '21:9']

type ImageRequest = Parameters<typeof ipcClient.ai.generateImage.invoke>[0]

export interface PictureRequest extends Omit<ImageRequest, 'providerId' | 'model' | 'chosenRatio'> {
	/** "16:9", or a size such as "1536x1024" */
	ratio: string
	/** Follows the prompt. */
	styleLine?: string
	/** Nothing: whoever serves pictures, or pictures made after others. */
	model?: ModelRef
}

/** Answers the picture's address. */
export async function makePicture({ model, ratio, styleLine, ...asked }: PictureRequest): Promise<string> {
	const request = { ...asked, prompt: inStyle(asked.prompt, styleLine) }
	const { providerId, modelId } = model ?? (await ipcClient.routes.resolve.invoke(TASK_BY_JOB_TYPE.image_gen(request)))
	const size = pixelSizeOf(ratio)
	const chosenRatio = size ? nearestShape(size, SHAPES) : ratio
	const made = await ipcClient.ai.generateImage.invoke({ ...request, ratio, chosenRatio, providerId, model: modelId })
	return made.assetUrl
}
