import { DEFAULT_IMAGE_MODELS, imageAdapterFor, type TextResult, textAdapterFor } from '#ai'
import { type CanvasOp, errorText, isAssetUrl, type JobRecord, newUuid, reason } from '#shared'
import { runSkillPipeline } from '#skills'
import { broadcast } from '../../ipc/push'
import { assertMedia } from '../assets/assertMedia'
import { storeGeneratedAsset } from '../assets/storeAsset'
import { jobEngine } from '../jobs/jobEngine'
import { jobStore } from '../jobs/jobStore'
import { untilWritten } from '../jobs/untilWritten'
import { MissingProviderAccountError } from '../providers/sessions/accounts'
import { defaultModelOf, defaultProviderId, outputLimitOf } from '../providers/store'
import { extractJson, stripThinking } from './jsonExtract'
import { resolveProviderContext } from './providerContext'
import { resolveReferenceImages } from './referenceImages'
import type { GraphGeneration, ImageGeneration, TextGeneration } from './requests'
import { resolveRoute } from './routes'
import { SHOT_LIST_SYSTEM_PROMPT, type ShotListItem, shotsToCanvasOps } from './shotGraph'
import { buildSkillPipeline } from './skillPipeline'

export interface GeneratedText extends TextResult {
	/** The model that wrote it. */
	model: string
}

export async function generateText(request: TextGeneration): Promise<GeneratedText> {
	const { providerId, model, skills, skillOptions, ...asked } = request
	const chosen = providerId && model ? { providerId, modelId: model } : await routedTextModel(request)
	const adapter = textAdapterFor(await resolveProviderContext(chosen.providerId), chosen.modelId)
	let { prompt = '' } = asked
	if (prompt) {
		const { pipeline } = buildSkillPipeline({ skills, skillOptions })
		prompt = (await runSkillPipeline({ prompt, modality: 'text' }, pipeline)).prompt
	}
	const maxOutputTokens = asked.maxOutputTokens ?? (await outputLimitOf(chosen.providerId, chosen.modelId))
	const { text, ...rest } = await adapter.generate({ ...asked, prompt, maxOutputTokens })
	return { ...rest, text: stripThinking(text).trim(), model: chosen.modelId }
}

/** The request's own provider or model replaces that of the route, each alone. */
async function routedTextModel({ providerId, model }: Pick<TextGeneration, 'providerId' | 'model'>) {
	const route = await resolveRoute('text')
	return { providerId: providerId || route.providerId, modelId: model || route.modelId }
}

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
	const model = request.model || DEFAULT_IMAGE_MODELS[context.type] || (await defaultModelOf(providerId, 'Image'))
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

/** Has a text model break a brief into shots, as nodes and edges that a board can take in. */
export async function generateGraph(request: GraphGeneration): Promise<{ title: string; ops: CanvasOp[] }> {
	const { providerId, modelId } = await routedTextModel(request)
	const adapter = textAdapterFor(await resolveProviderContext(providerId), modelId)
	const { text } = await adapter.generate({
		system: SHOT_LIST_SYSTEM_PROMPT,
		prompt: `Brief: ${request.prompt}`,
		maxOutputTokens: await outputLimitOf(providerId, modelId),
	})
	const answer = extractJson(text) as { title?: unknown; shots?: unknown } | null
	if (answer === null) throw new Error(reason('noShotList'))
	const shots = Array.isArray(answer.shots) ? answer.shots.filter((shot): shot is ShotListItem => shot !== null) : []
	const ops = shotsToCanvasOps(shots)
	if (ops.length === 0) throw new Error(reason('noShots'))
	const title = typeof answer.title === 'string' ? answer.title.trim() : ''
	return { title: title || request.prompt, ops }
}
