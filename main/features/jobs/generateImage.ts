import * as z from 'zod'
import { defaultModelFor, imageAdapterFor } from '#ai'
import { errorText, isAssetUrl, type JobRecord, newUuid, reason } from '#shared'
import { buildSkillPipeline, findSkill, optionsSchema, runSkillPipeline, SKILL_REQUEST_FIELDS } from '#skills'
import { broadcast } from '../../ipc/push'
import { assertMedia } from '../assets/assertMedia'
import { resolveReferenceImages } from '../assets/referenceImages'
import { storeGeneratedAsset } from '../assets/storeAsset'
import { resolveProviderContext } from '../providers/providerContext'
import { MissingProviderAccountError } from '../providers/sessions/accounts'
import { defaultModelOf, defaultProviderId } from '../providers/store'
import { jobEngine } from './jobEngine'
import { jobStore } from './jobStore'
import { untilWritten } from './untilWritten'

const NonEmpty = z.string().min(1)

export const ImageGeneration = z.object({
	prompt: NonEmpty,
	/** Without it the default provider serves; routes are the pages' business here. */
	providerId: NonEmpty.optional(),
	model: z.string().optional(),
	negativePrompt: z.string().optional(),
	nodeId: z.string().optional(),
	/** Base64; passed over when there are `refAssetUrls`. */
	refImages: z.array(z.string()).optional(),
	refAssetUrls: z.array(z.string()).optional(),
	ratio: z.string().optional(),
	/** The ratio again, when somebody has chosen it. */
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

/** One image, waited for, yet listed among the jobs as any other. The signal cancels it, as people can there. */
export async function generateImage(request: ImageGeneration, signal?: AbortSignal): Promise<GeneratedImage> {
	const { pipeline, appliedSkills } = buildSkillPipeline(request)
	const { prompt } = await runSkillPipeline({ prompt: request.prompt, modality: 'image' }, pipeline)
	const job = await jobStore.create(imageJob({ ...request, prompt }, appliedSkills))
	const settle = (outcome: Partial<JobRecord>) =>
		untilWritten(() => jobStore.update(job.id, { ...outcome, finishedAt: Date.now() }, isUntouched))
	const cancelling = new AbortController()
	const stopListening = jobEngine.onSettled(({ id, error }) => id === job.id && cancelling.abort(new Error(error)))
	const signals = [cancelling.signal, ...(signal ? [signal] : [])]
	try {
		const { model, providerId, ...asset } = await makeImage({ ...request, prompt }, AbortSignal.any(signals))
		const { assetUrl, fileId } = asset
		const result = { ...asset, assetUrls: [assetUrl], fileIds: [fileId] }
		await settle({ status: 'completed', progress: 100, providerId, modelId: model, result })
		return { ...asset, model, providerId, jobId: job.id }
	} catch (error) {
		await settle({ status: 'failed', error: errorText(error) })
		if (error instanceof MissingProviderAccountError)
			broadcast('provider:needs-login', { providerId: error.providerId })
		throw error
	} finally {
		stopListening()
	}
}

/** Somebody may have cancelled the job, or have started it anew, while the vendor was at work. */
const isUntouched = ({ status, attempts }: JobRecord): boolean => status === 'active' && attempts === 0

/** With all that a retry needs, except pictures sent as such: whole files have no place in a job. */
function imageJob(request: ImageGeneration, appliedSkills: string[]): JobRecord {
	const { prompt, model, providerId, negativePrompt, ratio, chosenRatio, resolution, refAssetUrls } = request
	const { shotId, imgIdx, projectId } = request
	const now = Date.now()
	return {
		id: newUuid(),
		type: 'image_gen',
		status: 'active',
		progress: 10,
		nodeId: request.nodeId,
		attempts: 0,
		createdAt: now,
		startedAt: now,
		input: {
			prompt,
			model,
			providerId,
			negativePrompt,
			ratio,
			chosenRatio,
			resolution,
			refAssetUrls: refAssetUrls?.filter(isAssetUrl),
			shotId,
			imgIdx,
			projectId,
			...(appliedSkills.length > 0 && { appliedSkills }),
		},
	}
}

async function makeImage(request: ImageGeneration, signal: AbortSignal): Promise<Omit<GeneratedImage, 'jobId'>> {
	const providerId = request.providerId || (await defaultProviderId('text-to-image'))
	if (!providerId) throw new Error(reason('noProvider'))
	const context = await resolveProviderContext(providerId)
	const model = request.model || defaultModelFor(context, 'Image') || (await defaultModelOf(providerId, 'Image'))
	if (!model) throw new Error(reason('noImageModel', { provider: context.type }))
	const adapter = imageAdapterFor(context, model)
	const { prompt, negativePrompt, ratio, chosenRatio, resolution } = request
	const order = {
		prompt,
		...(await resolveReferenceImages(request)),
		...(negativePrompt && { negativePrompt }),
		...(ratio && { ratio }),
		...(chosenRatio && { chosenRatio }),
		...(resolution && { resolution }),
	}
	const image = await adapter.generate(order, { signal })
	assertMedia(image)
	const { bytes, mimeType } = image
	const { path, fileId, assetUrl } = await untilWritten(() => storeGeneratedAsset(bytes, mimeType))
	return { path, fileId, assetUrl, mimeType, model, providerId }
}
