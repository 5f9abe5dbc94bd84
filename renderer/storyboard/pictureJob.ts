import { definedOnly, nearestShape, newUuid, pixelSizeOf, TASK_BY_JOB_TYPE } from '#shared'
import { ipcClient } from '../core/ipcClient'
import type { ModelRef } from '../nodes/models'

type JobRequest = Parameters<typeof ipcClient.jobs.enqueue.invoke>[0]

export interface PictureRequest
	extends Pick<JobRequest, 'prompt' | 'system' | 'styleLine' | 'resolution' | 'refAssetUrls' | 'lenders' | 'briefs'> {
	/** "16:9", or a size such as "1536x1024" */
	ratio: string
	/** `undefined` for the default model, which depends on whether there are references. */
	model?: ModelRef
}

/** An order with a size also names the nearest of these aspect ratios, for vendors that don't take sizes. */
const SHAPES = ['1:1', '16:9', '9:16', '4:3', '3:4', '3:2', '2:3', '21:9']

type Placing = Pick<
	JobRequest,
	'projectId' | 'shotId' | 'imgIdx' | 'entityId' | 'slot' | 'count' | 'batch' | 'shotMark' | 'isFirstFilm' | 'redrawn'
>

export function toPictureJob({ model, ratio, ...request }: PictureRequest, placing: Placing) {
	const size = pixelSizeOf(ratio)
	const chosenRatio = size ? nearestShape(size, SHAPES) : ratio
	const { providerId, modelId } = model ?? {}
	const job = { ...request, ratio, chosenRatio, providerId, model: modelId, ...placing }
	return { ...definedOnly(job), type: 'image_gen', jobId: newUuid() }
}

/** Throws if no provider can make such pictures, so that nothing is ordered. A chosen model isn't checked. */
export async function requirePainter({ model, refAssetUrls }: Pick<PictureRequest, 'model' | 'refAssetUrls'>) {
	if (!model) await ipcClient.routes.resolve.invoke(TASK_BY_JOB_TYPE.image_gen({ refAssetUrls }))
}
