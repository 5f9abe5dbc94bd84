import { definedOnly, type NodeData } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { resultOf } from '../../nodes/generation/results'
import { textOf, textsOf } from '../../nodes/nodeFields'
import { openProject } from '../openProject'

/**
 * The settings that a shot's picture or film was ordered with, as the data of a node, so that the user can go on from
 * them there. Empty if no job is found that made the file, as for an upload.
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
		// `adaptive` leaves the aspect ratio to the model, so the ratio of the result isn't known.
		aspectRatio: chosenRatio?.includes(':') ? chosenRatio : undefined,
		refFileIds: imageAssetUrl ? [imageAssetUrl] : textsOf(refAssetUrls),
		providerId: job.providerId,
		model: job.modelId,
	})
}
