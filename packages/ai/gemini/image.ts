import { reason, withDetail } from '#shared'
import type { AdapterFactory, ImageAdapter } from '../contract'
import { fromBase64, textOf, toBase64 } from '../http'
import { generateContent } from './generateContent'

export const createGeminiImageAdapter: AdapterFactory<ImageAdapter> = (context, modelId) => ({
	makesSingles: true,
	generate: async ({ prompt, refImages = [], chosenRatio }) => {
		const references = refImages.map((bytes) => ({ inlineData: { mimeType: 'image/png', data: toBase64(bytes) } }))
		const { parts } = await generateContent(context, modelId, {
			contents: [{ role: 'user', parts: [{ text: prompt }, ...references] }],
			generationConfig: {
				responseModalities: ['TEXT', 'IMAGE'],
				imageConfig: chosenRatio ? { aspectRatio: chosenRatio } : undefined,
			},
		})
		for (const part of parts) {
			const image = part.inlineData ?? part.inline_data
			const data = textOf(image?.data)
			if (data) return { bytes: fromBase64(data), mimeType: image?.mimeType ?? image?.mime_type ?? 'image/png' }
		}
		const said = parts.find(({ text }) => text)?.text
		throw new Error(said ? withDetail(reason('onlyWords'), said) : reason('noPicture', { api: 'Gemini' }))
	},
})
