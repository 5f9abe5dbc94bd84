import { definedOnly, type NodeData } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { resultOf } from '../../nodes/generation/results'
import { textOf, textsOf } from '../../nodes/nodeFields'
import { openProject } from '../openProject'

/**
 * What a shot's picture or film was ordered with, as a node holds it: the next one begins there. Nothing for uploads, and
 * for what no record tells of any more.
 */
export async function orderedFor(shotId: string, url: string): Promise<NodeData> {
	const jobs = await ipcClient.jobs.listOfShot.invoke({ projectId: openProject(), shotId })
	const job = jobs.find((job) => resultOf(job).assetUrls.includes(url))
	if (!job) return {}
	const { prompt, durationSec, resolution, audio, imageAssetUrl, refAssetUrls } = job.input
	const chosenRatio = textOf(job.input.chosenRatio ?? job.input.ratio)
	return definedOnly({
		prompt,
		durationSec,
		resolution,
		audio,
		chosenRatio,
		// Left to the model, the ratio says nothing of the shape.
		aspectRatio: chosenRatio?.includes(':') ? chosenRatio : undefined,
		refFileIds: imageAssetUrl ? [imageAssetUrl] : textsOf(refAssetUrls),
		providerId: job.providerId,
		model: job.modelId,
	})
}
