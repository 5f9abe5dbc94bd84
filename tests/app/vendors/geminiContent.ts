import * as z from 'zod'
import { PICTURE } from './pictures'
import type { VendorApi } from './startVendor'
import { checkBody, echo, Parameters, type TextVendorOptions } from './textVendor'

const Struct = z.record(z.string(), z.unknown())
const Part = z.union([
	z.strictObject({ text: z.string() }),
	z.strictObject({ inlineData: z.strictObject({ mimeType: z.string().regex(/^(image|video)\//), data: z.base64() }) }),
	z.strictObject({ functionCall: z.strictObject({ name: z.string(), args: Struct }) }),
	z.strictObject({ functionResponse: z.strictObject({ name: z.string(), response: Struct }) }),
])

const ContentRequest = z.strictObject({
	contents: z
		.array(z.strictObject({ role: z.enum(['user', 'model', 'function']), parts: z.array(Part).min(1) }))
		.min(1),
	systemInstruction: z.strictObject({ parts: z.array(z.strictObject({ text: z.string() })) }).optional(),
	generationConfig: z
		.strictObject({
			thinkingConfig: z.strictObject({ thinkingBudget: z.int() }).optional(),
			temperature: z.number().min(0).max(2).optional(),
			maxOutputTokens: z.int().min(1).optional(),
			responseModalities: z.array(z.enum(['TEXT', 'IMAGE'])).optional(),
			imageConfig: z.strictObject({ aspectRatio: z.string().regex(/^\d+:\d+$/) }).optional(),
		})
		.optional(),
	tools: z
		.array(
			z.strictObject({
				functionDeclarations: z.array(
					z.strictObject({ name: z.string(), description: z.string().optional(), parameters: Parameters }),
				),
			}),
		)
		.optional(),
	toolConfig: z
		.strictObject({
			functionCallingConfig: z.strictObject({
				mode: z.enum(['AUTO', 'ANY', 'NONE']),
				allowedFunctionNames: z.array(z.string()).optional(),
			}),
		})
		.optional(),
})

const refused = (status: number, message: string) => ({ status, body: { error: { code: status, message } } })

/** Texts and images behind "/v1beta"; the models with "image" in their name answer with an image. */
export function geminiContent({ apiKey, reply = echo, calls = [] }: TextVendorOptions): VendorApi {
	return ({ method, path, headers, body }) => {
		const [, model] = /^\/v1beta\/models\/([^/:]+):generateContent$/.exec(path) ?? []
		if (method !== 'POST' || !model) return undefined
		if (headers['x-goog-api-key'] !== apiKey) return refused(400, 'API key not valid. Please pass a valid API key.')
		const { data, complaint } = checkBody(ContentRequest, body)
		if (!data) return refused(400, complaint)

		const { parts } = data.contents.at(-1)!
		const answer = (...parts: object[]) => ({
			body: { candidates: [{ content: { role: 'model', parts }, finishReason: 'STOP', index: 0 }] },
		})
		if (model.includes('image')) {
			if (!data.generationConfig?.responseModalities?.includes('IMAGE')) return refused(400, 'Ask for an image')
			return answer(
				{ text: 'Here it is.' },
				{ inlineData: { mimeType: 'image/png', data: Buffer.from(PICTURE.png).toString('base64') } },
			)
		}
		if (data.contents.at(-1)!.role === 'user' && data.tools && calls.length > 0) {
			return answer(...calls.map((call) => ({ functionCall: call })))
		}
		const said = parts.map((part) => {
			if ('text' in part) return part.text
			return 'functionResponse' in part ? JSON.stringify(part.functionResponse.response) : '[media]'
		})
		return answer({ text: reply(said.join(' ')) })
	}
}
