/*
 * Makes one picture per call from a prompt and optional reference pictures. The references are
 * checked and inlined behind the prompt, `generateContent` sends the order, and the first part
 * with data becomes the result along with its cost. Without a picture, the finish reason or the
 * model's words decide which error is thrown.
 */
import { Failure, reason, withDetail } from '#shared'
import { assertReferences } from '../assertReferences'
import type { AdapterFactory, ImageAdapter } from '../contract'
import { fromBase64, referenceMime, sendOrder, stringOf, toBase64 } from '../http'
import { modelRecordOf } from '../vendors'
import { generateContent } from './generateContent'
import { blocked } from './refusal'

/** Prices in dollars per million tokens, which are added to the price of the picture itself. */
const RATES = { prompt: 1.5, thoughts: 7.5 }

export const createGeminiImageAdapter: AdapterFactory<ImageAdapter> = (context, modelId) => ({
	makesSingles: true,
	generate: async ({ prompt, refImages = [], ratio, resolution = '1K' }) => {
		assertReferences(context.type, modelId, refImages.length)
		const references = refImages.map((bytes) => ({
			inlineData: { mimeType: referenceMime(bytes), data: toBase64(bytes) },
		}))
		const body = {
			contents: [{ role: 'user', parts: [{ text: prompt }, ...references] }],
			generationConfig: {
				responseModalities: ['TEXT', 'IMAGE'],
				// Relays may still have older models, which make only "1K" and don't know `imageSize`.
				imageConfig: { aspectRatio: ratio, imageSize: resolution === '1K' ? undefined : resolution },
			},
		}
		const { parts, finishReason, usage } = await generateContent(context, modelId, body, sendOrder)
		// Answers may spell the field either way. Parts without data are skipped, and
		// `generateContent` has already dropped the thoughts, so a draft can't be taken for the
		// result.
		const image = parts.map(({ inlineData, inline_data }) => inlineData ?? inline_data).find((data) => data?.data)
		if (image) {
			const mimeType = image.mimeType ?? image.mime_type ?? 'image/png'
			return { bytes: fromBase64(stringOf(image.data)), mimeType, costUsd: costOf(modelId, resolution, usage) }
		}
		// Checked only after the search, so a picture that did arrive is still returned.
		if (/^IMAGE_/.test(finishReason)) throw blocked(finishReason)
		const said = parts.find(({ text }) => text)?.text
		throw new Failure(said ? withDetail(reason('onlyWords'), said) : reason('noPicture', { api: 'Gemini' }))
	},
})

type Usage = Awaited<ReturnType<typeof generateContent>>['usage']

/**
 * A picture price of 0.0336 with 1000 prompt tokens and 200 thought tokens gives 0.0336 + (1500 +
 * 1500) / 1,000,000 = 0.0366 dollars. If the picture price or the prompt count is unknown, the
 * cost is undefined rather than a partial sum.
 */
function costOf(modelId: string, resolution: string, { promptTokenCount, thoughtsTokenCount = 0 }: Usage) {
	const usd = modelRecordOf('gemini', modelId)?.price?.usd
	const picture = typeof usd === 'object' ? usd[resolution] : usd
	if (picture === undefined || promptTokenCount === undefined) return undefined
	return picture + (promptTokenCount * RATES.prompt + thoughtsTokenCount * RATES.thoughts) / 1_000_000
}
