import * as z from 'zod'
import { PICTURE } from './pictures'
import type { VendorApi } from './startVendor'
import { callsAfter, checkBody, echo, type TextVendorOptions } from './textVendor'

const Struct = z.record(z.string(), z.unknown())
const Part = z.union([
	z.strictObject({ text: z.string() }),
	z.strictObject({ inlineData: z.strictObject({ mimeType: z.string().regex(/^(image|video)\//), data: z.base64() }) }),
	z.strictObject({
		functionCall: z.strictObject({ id: z.string().optional(), name: z.string(), args: Struct }),
		thoughtSignature: z.base64().optional(),
	}),
	z.strictObject({
		functionResponse: z.strictObject({ id: z.string().optional(), name: z.string(), response: Struct }),
	}),
])
const Turn = z.strictObject({ role: z.enum(['user', 'model']), parts: z.array(Part).min(1) })

/** What the vendor reads of JSON Schema. */
const JsonSchema: z.ZodType = z.strictObject({
	type: z.enum(['object', 'array', 'string', 'number', 'integer', 'boolean', 'null']).optional(),
	description: z.string().optional(),
	enum: z.array(z.union([z.string(), z.number()])).optional(),
	get properties() {
		return z.record(z.string(), JsonSchema).optional()
	},
	required: z.array(z.string()).optional(),
	get additionalProperties() {
		return z.union([z.boolean(), JsonSchema]).optional()
	},
	get items() {
		return JsonSchema.optional()
	},
	get oneOf() {
		return z.array(JsonSchema).optional()
	},
	get anyOf() {
		return z.array(JsonSchema).optional()
	},
})

const ContentRequest = z.strictObject({
	contents: z.array(Turn).min(1),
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
					z.strictObject({ name: z.string(), description: z.string().optional(), parametersJsonSchema: JsonSchema }),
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

/** Calls come back as they were made, with what the model thought, and are all answered in the very next turn. */
function brokenTurn(turns: z.output<typeof Turn>[]): string | undefined {
	for (const [index, { parts }] of turns.entries()) {
		const calls = parts.flatMap((part) => ('functionCall' in part ? [part] : []))
		const answers = (turns[index + 1]?.parts ?? []).flatMap((part) => {
			return 'functionResponse' in part ? [part.functionResponse] : []
		})
		if (calls[0] && calls[0].thoughtSignature !== signatureOf(calls[0].functionCall.name)) {
			return `Function call is missing a thought_signature in functionCall parts: position ${index}.`
		}
		const namesOf = (given: { id?: string; name: string }[]) => given.map(({ id, name }) => `${id} ${name}`).join()
		if (namesOf(calls.map(({ functionCall }) => functionCall)) === namesOf(answers)) continue
		return 'Please ensure that the function response turn holds as many parts as the function call turn before it.'
	}
	return undefined
}

const signatureOf = (name: string) => Buffer.from(`I need ${name}`).toString('base64')

/** Texts and images behind "/v1beta"; the models with "image" in their name answer with an image. */
export function geminiContent({ apiKey, reply = echo, calls }: TextVendorOptions): VendorApi {
	return ({ method, path, headers, body }) => {
		const [, model] = /^\/v1beta\/models\/([^/:]+):generateContent$/.exec(path) ?? []
		if (method !== 'POST' || !model) return undefined
		if (headers['x-goog-api-key'] !== apiKey) return refused(400, 'API key not valid. Please pass a valid API key.')
		const { data, complaint = data && brokenTurn(data.contents) } = checkBody(ContentRequest, body)
		if (!data || complaint) return refused(400, complaint ?? '')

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
		const said = parts
			.map((part) => {
				if ('text' in part) return part.text
				return 'functionResponse' in part ? JSON.stringify(part.functionResponse.response) : '[media]'
			})
			.join(' ')
		const isOfUser = !parts.some((part) => 'functionResponse' in part)
		const wanted = data.tools ? callsAfter(calls, said, isOfUser) : []
		if (wanted.length === 0) return answer({ text: reply(said) })
		return answer(
			...wanted.map((call, index) => ({
				functionCall: { id: `fc-${data.contents.length}-${index}`, ...call },
				// Only the first call carries it.
				...(index === 0 && { thoughtSignature: signatureOf(call.name) }),
			})),
		)
	}
}
