import * as z from 'zod'
import { type JobRecord, newUuid } from '#shared'
import { buildSkillPipeline, findSkill, optionsSchema, runSkillPipeline, SKILL_REQUEST_FIELDS } from '#skills'
import { resolveAssetBytes, sniffMimeType } from '../assets/assetBytes'
import { storeGeneratedAsset } from '../assets/storeAsset'
import { findProjectId } from '../canvas/projects'
import { jobEngine } from './jobEngine'
import { type JobInput, textsOf } from './jobInput'
import type { MadeResult } from './madeSoFar'

const NonEmpty = z.string().min(1)

export const ImageGeneration = z.object({
	prompt: NonEmpty,
	/** `undefined` for the provider that serves the task by default. */
	providerId: NonEmpty.optional(),
	model: z.string().optional(),
	negativePrompt: z.string().optional(),
	/** The id that the job gets. A caller that may want to cancel the job chooses it. */
	jobId: z.uuid().optional(),
	nodeId: z.string().optional(),
	/** Base64. Ignored if there are `refAssetUrls`. */
	refImages: z.array(z.string()).optional(),
	refAssetUrls: z.array(z.string()).optional(),
	ratio: z.string().optional(),
	/** The aspect ratio if it was chosen. `undefined` if `ratio` is only a default. */
	chosenRatio: z.string().optional(),
	resolution: z.string().optional(),
	enhance: z.union([z.boolean(), optionsSchema(findSkill('enhance-prompt')?.optionsFields ?? {})]).optional(),
	shotId: z.string().optional(),
	imgIdx: z.int().optional(),
	projectId: z.string().optional(),
	...SKILL_REQUEST_FIELDS,
})
export type ImageGeneration = z.output<typeof ImageGeneration>

export interface GeneratedImage {
	path: string
	fileId: string
	assetUrl: string
	mimeType: string
	model: string
	providerId: string
	jobId: string
}

/** Makes one image through the job queue, and waits for it. */
export async function generateImage(request: ImageGeneration): Promise<GeneratedImage> {
	const { jobId, nodeId, refImages = [], refAssetUrls = [], enhance, skills, skillOptions, ...asked } = request
	const { pipeline, appliedSkills } = buildSkillPipeline(request, 'image')
	const { prompt } = await runSkillPipeline({ prompt: request.prompt, modality: 'image' }, pipeline)
	const references = refAssetUrls.length > 0 ? refAssetUrls : refImages.map((image) => `data:;base64,${image}`)
	return orderImage({
		jobId,
		nodeId,
		input: {
			...asked,
			...(asked.shotId && { projectId: await findProjectId(asked.projectId) }),
			prompt,
			...(references.length > 0 && { refAssetUrls: references }),
			...(appliedSkills.length > 0 && { appliedSkills }),
		},
	})
}

/** Stores a picture that is given as a data URL, because a job must not contain whole files. */
async function storedReference(reference: string): Promise<string> {
	if (!reference.startsWith('data:')) return reference
	const { bytes } = await resolveAssetBytes(reference)
	return (await storeGeneratedAsset(bytes, sniffMimeType(bytes))).assetUrl
}

/** Orders an image and waits for it. Rejects if the job fails or is cancelled. */
export async function orderImage(order: { jobId?: string; nodeId?: string; input: JobInput }): Promise<GeneratedImage> {
	const { jobId = newUuid(), nodeId } = order
	const references = textsOf(order.input.refAssetUrls)
	const input = {
		...order.input,
		...(references.length > 0 && { refAssetUrls: await Promise.all(references.map(storedReference)) }),
	}
	let stopListening = () => {}
	const settled = new Promise<JobRecord>((resolve) => {
		stopListening = jobEngine.onSettled((job) => job.id === jobId && resolve(job))
	})
	try {
		const origin = nodeId || order.input.shotId ? undefined : 'caller'
		await jobEngine.enqueue({ type: 'image_gen', jobId, nodeId, origin, input })
		const { error, result, modelId, providerId } = await settled
		if (!result || error) throw new Error(error)
		const { path, fileIds, assetUrl, mimeType } = result as unknown as MadeResult
		return { path, fileId: fileIds[0]!, assetUrl, mimeType, model: modelId!, providerId: providerId!, jobId }
	} finally {
		stopListening()
	}
}
