import { stat } from 'node:fs/promises'
import * as z from 'zod'
import { visionTextAdapterFor, visionVendors } from '#ai'
import { errorText, Failure, reason } from '#shared'
import { withTempDir } from '../../core/withTempDir'
import { resolveAssetBytes, resolveAssetFile } from '../assets/assetBytes'
import { askForText } from '../providers/findServing'
import { resolveRoute } from '../providers/routes'
import { addressOf, providerTypeOf } from '../providers/store'

const text = z.string()

export const VideoAnalyzeRequest = z.object({
	assetUrl: text.min(1),
	/** If there is no question, the model guesses the prompt that the video was made from. */
	question: text.optional(),
	providerId: text.optional(),
	model: text.optional(),
})
export type VideoAnalyzeRequest = z.output<typeof VideoAnalyzeRequest>

/** The size is limited because the video is sent inside the request. */
const VIDEO_ANALYZE_MAX_BYTES = 18 << 20
const VIDEO_ANALYZE_SYSTEM_PROMPT =
	'You are a pre-production assistant. The user will give you a video. Reverse-engineer it into a reusable generation prompt in Chinese.' +
	'Cover: subject & action, shot framing & camera movement, lighting & color tone, environment & mood, rhythm.' +
	'Output only the prompt itself — no explanations, no bullet points, no quotes. Keep it under 120 characters.'

/** Has a model answer a question about a video. */
export async function analyzeVideo(request: VideoAnalyzeRequest): Promise<{ text: string; model: string }> {
	if (!request.providerId) await requireVisionProvider()
	await assertSmallEnough(request.assetUrl)
	const { bytes, mimeType } = await resolveAssetBytes(request.assetUrl)
	const chosen = { providerId: request.providerId, modelId: request.model }
	return await askForText(chosen, async ({ context, modelId: model }) => {
		const answer = await visionTextAdapterFor(context, model, 'video analyze').generate({
			system: VIDEO_ANALYZE_SYSTEM_PROMPT,
			prompt: request.question?.trim() || "Please reverse-engineer this video's generation prompt.",
			media: [{ bytes, mimeType }],
		})
		return { text: answer.text.trim(), model }
	})
}

/** Throws if the film is too large. This is checked before the film is read, because it may not fit into the memory. */
const assertSmallEnough = (assetUrl: string): Promise<void> =>
	withTempDir('vellora-analyze-', async (folder) => {
		const { size } = await stat(await resolveAssetFile(assetUrl, folder))
		if (size <= VIDEO_ANALYZE_MAX_BYTES) return
		throw new Failure(reason('videoTooLarge', { size: (size / 1024 / 1024).toFixed(1) }))
	})

export type Availability = { available: true } | { available: false; reason: string; installHint?: string }

/** The provider that writes texts. Throws if its vendor can't read videos. */
async function requireVisionProvider(): Promise<string> {
	const { providerId } = await resolveRoute('text')
	const type = await providerTypeOf(providerId)
	const vendors = visionVendors()
	if (vendors.includes(type)) return providerId
	throw new Failure(reason('textRouteBlind', { type, vendors: vendors.join(' / ') }))
}

export async function videoAnalyzeAvailability(): Promise<Availability> {
	try {
		await addressOf(await requireVisionProvider())
		return { available: true }
	} catch (error) {
		return { available: false, reason: errorText(error) }
	}
}
