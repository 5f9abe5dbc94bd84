/*
 * Plays Gemini's generateContent: it checks a conversation as strictly as the schema and the rules
 * per model demand, then answers with text, tool calls or a picture. A request passes the path,
 * the key, the model name, the schema, the order of tool calls and the limits of the model, in
 * that order, and the first failure is the answer. Nothing is remembered between requests, so
 * signatures and call ids are computed from the request and the call alone.
 */
import * as z from 'zod'
import { PICTURE } from './pictures'
import type { VendorApi } from './startVendor'
import { callsAfter, checkBody, echo, type TextVendorOptions } from './textVendor'

const Struct = z.record(z.string(), z.unknown())
/**
 * Strict objects make the forms exclude each other: a part with both text and inlineData matches
 * none. The signature sits beside functionCall, not inside it.
 */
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

/** The part of JSON Schema that Gemini accepts. */
const JsonSchema: z.ZodType = z.strictObject({
	type: z.enum(['object', 'array', 'string', 'number', 'integer', 'boolean', 'null']).optional(),
	description: z.string().optional(),
	enum: z.array(z.union([z.string(), z.number()])).optional(),
	// The getters let the schema refer to itself. They are read only after JsonSchema has been
	// assigned, while a plain property would use the constant too early.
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

const IMAGE_RATIOS = [
	...['1:1', '2:3', '3:2', '3:4', '4:3', '4:5', '5:4', '9:16', '16:9', '21:9', '1:4', '4:1', '1:8', '8:1'],
] as const

const ContentRequest = z.strictObject({
	contents: z.array(Turn).min(1),
	systemInstruction: z.strictObject({ parts: z.array(z.strictObject({ text: z.string() })) }).optional(),
	generationConfig: z
		.strictObject({
			thinkingConfig: z
				.strictObject({ thinkingBudget: z.int(), thinkingLevel: z.enum(['minimal', 'low', 'medium', 'high']) })
				.partial()
				.optional(),
			temperature: z.number().min(0).max(2).optional(),
			maxOutputTokens: z.int().min(1).optional(),
			responseModalities: z.array(z.enum(['TEXT', 'IMAGE'])).optional(),
			imageConfig: z
				.strictObject({
					aspectRatio: z.enum(IMAGE_RATIOS),
					imageSize: z.enum(['512', '1K', '2K', '4K', '8K']),
					background: z.enum(['AUTO', 'TRANSPARENT', 'OPAQUE']),
				})
				.partial()
				.optional(),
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

type ContentRequest = z.output<typeof ContentRequest>

/**
 * The code is given twice, as the HTTP status and inside the error record.
 */
export const geminiRefusal = (code: number, status: string, message: string) => ({
	status: code,
	body: { error: { code, message, status } },
})
const refused = (message: string) => geminiRefusal(400, 'INVALID_ARGUMENT', message)

/**
 * A wrong key is answered with 400 here, not with 401, so an app can tell it from a bad request
 * only by the message.
 */
export const WRONG_KEY = refused('API key not valid. Please pass a valid API key.')
export const unknownModel = (model: string) =>
	geminiRefusal(
		404,
		'NOT_FOUND',
		`models/${model} is not found for API version v1beta, or is not supported for generateContent.`,
	)

/**
 * Matches gemini-2.5-pro, gemini-3.1-flash-lite and gemini-flash-latest, for example, but not
 * gemini-3-pro, as that generation has pro only with the ending -preview.
 */
const TEXT_MODEL =
	/^gemini-(2\.5-(flash|pro)|3(\.\d)?-(flash(-lite|-preview)?|pro-preview)|(flash|flash-lite|pro)-latest)$/
const IMAGE_MODEL = /^gemini-nano-banana-(2\.1|3)$/

/** The error if this model doesn't accept the request. */
function complaintOf(model: string, { contents, generationConfig = {}, tools }: ContentRequest): string | undefined {
	const {
		thinkingConfig: { thinkingBudget, thinkingLevel } = {},
		responseModalities = [],
		imageConfig,
	} = generationConfig
	// Models for text are settled completely in this block, so the checks below it concern only
	// models for pictures.
	if (!IMAGE_MODEL.test(model)) {
		if (imageConfig || responseModalities.includes('IMAGE')) return 'Image generation is not supported by this model.'
		const knowsLevels = !model.startsWith('gemini-2.')
		// Models that start with gemini-2. take a budget and all others take a level, including
		// the -latest names. The budget is compared with undefined because 0 is a budget too and
		// would otherwise slip through.
		if (knowsLevels ? thinkingBudget !== undefined : thinkingLevel)
			return 'Thinking setting is not supported by this model.'
		return contents.at(-1)?.role === 'model' ? 'The last turn must be of the user.' : undefined
	}
	if (!responseModalities.includes('IMAGE')) return 'Ask for an image'
	if (thinkingLevel === 'low') return 'Thinking level LOW is not supported for this model.'
	if (tools) return 'Tool use is not supported by this model.'
	// Counts the media of all turns together, so a long conversation can reach the limit even if
	// its last turn has a single picture. 14 pass and 15 are refused.
	if (contents.flatMap(({ parts }) => parts).filter((part) => 'inlineData' in part).length > 14)
		return 'Too many images.'
	// Any background counts, even AUTO. A size of 4K without a background still passes for both
	// models.
	const isLarge = imageConfig?.imageSize === '8K' || imageConfig?.background !== undefined
	return isLarge && model !== 'gemini-nano-banana-3' ? 'This image config is not supported by this model.' : undefined
}

/**
 * The error if a turn was changed. The app has to send tool calls back as they came, with their signatures, and all
 * their results in the next turn.
 */
function brokenTurn(turns: z.output<typeof Turn>[]): string | undefined {
	// Compares each turn with the one after it. Calls in the last turn therefore fail, as no
	// results follow, and so do results that come after a turn without calls.
	for (const [index, { parts }] of turns.entries()) {
		const calls = parts.flatMap((part) => ('functionCall' in part ? [part] : []))
		const answers = (turns[index + 1]?.parts ?? []).flatMap((part) => {
			return 'functionResponse' in part ? [part.functionResponse] : []
		})
		// Only the first call of a turn is checked, which fits the answers below, where only the
		// first one gets a signature.
		if (calls[0] && calls[0].thoughtSignature !== signatureOf(calls[0].functionCall.name)) {
			return `Function call is missing a thought_signature in functionCall parts: position ${index}.`
		}
		// Joins ids and names in order, for example “fc-1-0 look,fc-1-1 read”. Results that are
		// missing, swapped or carry another id give another text.
		const namesOf = (given: { id?: string; name: string }[]) => given.map(({ id, name }) => `${id} ${name}`).join()
		if (namesOf(calls.map(({ functionCall }) => functionCall)) === namesOf(answers)) continue
		return 'Please ensure that the function response turn holds as many parts as the function call turn before it.'
	}
	return undefined
}

/**
 * Derived from the name alone, so that a returned call can be checked without storing it. Base64
 * is needed to satisfy the schema of thoughtSignature.
 */
const signatureOf = (name: string) => Buffer.from(`I need ${name}`).toString('base64')

/** Gemini's texts and pictures. */
export function geminiContent({ apiKey, reply = echo, calls }: TextVendorOptions): VendorApi {
	return ({ method, path, headers, body }) => {
		const [, model] = /^\/v1beta\/models\/([^/:]+):generateContent$/.exec(path) ?? []
		if (method !== 'POST' || !model) return undefined
		if (headers['x-goog-api-key'] !== apiKey) return WRONG_KEY
		// These names match neither pattern below, so without this line they would get the 404 for
		// unknown models.
		if (/^gemini-omni-/.test(model)) return refused('This model only supports Interactions API.')
		if (!TEXT_MODEL.test(model) && !IMAGE_MODEL.test(model)) return unknownModel(model)
		// The default is evaluated only if checkBody has no complaint. The turns are checked
		// before the limits of the model, and without data neither check runs.
		const { data, complaint = data && (brokenTurn(data.contents) ?? complaintOf(model, data)) } = checkBody(
			ContentRequest,
			body,
		)
		if (!data || complaint) return refused(complaint ?? '')

		// There is a last turn at this point, since the schema demands at least one.
		const { parts } = data.contents.at(-1)!
		const answer = (...parts: object[]) => ({
			body: { candidates: [{ content: { role: 'model', parts }, finishReason: 'STOP', index: 0 }] },
		})
		if (IMAGE_MODEL.test(model)) {
			const image = (data: string) => ({ inlineData: { mimeType: 'image/png', data } })
			// The draft comes first and is marked as a thought. An app that takes the first
			// inlineData without looking at that mark gets bytes that are no picture.
			const { body } = answer(
				{ ...image(Buffer.from('a draft').toString('base64')), thought: true },
				{ text: 'Here it is.' },
				image(Buffer.from(PICTURE.png).toString('base64')),
			)
			return { body: { ...body, usageMetadata: { promptTokenCount: 1000, thoughtsTokenCount: 200 } } }
		}
		// Reduces the last turn to one line of text: a text “Look” and a picture become “Look
		// [media]”, and a tool's result becomes its JSON.
		const said = parts
			.map((part) => {
				if ('text' in part) return part.text
				return 'functionResponse' in part ? JSON.stringify(part.functionResponse.response) : '[media]'
			})
			.join(' ')
		const isOfUser = !parts.some((part) => 'functionResponse' in part)
		// Without tools in the request no call is made, whatever the test has planned, and the
		// reply is text.
		const wanted = data.tools ? callsAfter(calls, said, isOfUser) : []
		if (wanted.length === 0) return answer({ text: reply(said) })
		// The number of turns keeps ids apart as the conversation grows: two calls after one turn
		// are fc-1-0 and fc-1-1, and after three turns they start with fc-3-0.
		return answer(
			...wanted.map((call, index) => ({
				functionCall: { id: `fc-${data.contents.length}-${index}`, ...call },
				// Only the first call has a signature.
				...(index === 0 && { thoughtSignature: signatureOf(call.name) }),
			})),
		)
	}
}
