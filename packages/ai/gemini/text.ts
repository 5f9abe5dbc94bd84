/*
 * Answers a text request, including calls to tools. `textBody` turns the request into Gemini's
 * body, `generateContent` sends it, and the returned parts are split into joined text and a list
 * of tool calls. The finish reason is translated where a neutral word exists and otherwise passed
 * on unchanged.
 */
import { reason } from '#shared'
import type { AdapterFactory, TextAdapter, TextRequest } from '../contract'
import { fetchWithRetry, stringOf } from '../http'
import { textAdapter, textResult } from '../textAdapter'
import { ownCallId, toGeminiContents, toGeminiToolConfig } from './contents'
import { generateContent } from './generateContent'

const STOP_REASONS: Record<string, string | undefined> = { STOP: 'stop', MAX_TOKENS: 'length' }

export const createGeminiTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	textAdapter(async (request) => {
		const { parts, finishReason } = await generateContent(context, modelId, textBody(modelId, request), fetchWithRetry)
		// The index counts calls, not parts, because the filter runs first. Two calls of "find"
		// without ids become "find_0" and "find_1", which keeps them apart. The signature is kept
		// so that `toFunctionCall` can send it back in a later request.
		const toolCalls = parts
			.filter(({ functionCall }) => functionCall?.name)
			.map(({ functionCall: { id, name = '', args = {} } = {}, thoughtSignature }, index) => ({
				id: id || ownCallId(name, index),
				name,
				args,
				...(thoughtSignature && { thoughtSignature }),
			}))
		return textResult(
			{
				text: parts.map(({ text }) => stringOf(text)).join(''),
				toolCalls,
				stopReason: STOP_REASONS[finishReason] ?? finishReason,
			},
			reason('noText', { api: 'Gemini' }),
		)
	})

/** From Gemini 3 on, thinking can't be switched off, only reduced. */
const leastThinking = (modelId: string): object =>
	/gemini-[12]\b/.test(modelId) ? { thinkingBudget: 0 } : { thinkingLevel: 'low' }

function textBody(modelId: string, request: TextRequest): object {
	const { tools, toolChoice, temperature, maxOutputTokens, reasoning } = request
	const functionDeclarations = tools?.map(({ name, description, parameters }) => ({
		name,
		description,
		// The field `parameters` would only accept Gemini's own dialect of JSON Schema.
		parametersJsonSchema: parameters,
	}))
	// Other values of `reasoning` leave the model's default. With "off", "gemini-2.5-flash" gets a
	// budget of 0 and "gemini-3.8-flash" the level "low".
	const thinkingConfig = reasoning === 'off' ? leastThinking(modelId) : undefined
	// Compared with undefined because a temperature of 0 is a real setting.
	const isConfigured = thinkingConfig || temperature !== undefined || maxOutputTokens !== undefined
	return {
		...toGeminiContents(request),
		generationConfig: isConfigured ? { thinkingConfig, temperature, maxOutputTokens } : undefined,
		tools: functionDeclarations && [{ functionDeclarations }],
		toolConfig: tools && toolChoice && toGeminiToolConfig(toolChoice),
	}
}
