import { reason } from '#shared'
import type { AdapterFactory, TextAdapter, TextRequest } from '../contract'
import { textOf } from '../http'
import { textAdapter, textResult } from '../textAdapter'
import { toGeminiContents, toGeminiToolConfig } from './contents'
import { generateContent } from './generateContent'

const STOP_REASONS: Record<string, string | undefined> = { STOP: 'stop', MAX_TOKENS: 'length' }

export const createGeminiTextAdapter: AdapterFactory<TextAdapter> = (context, modelId) =>
	textAdapter(async (request) => {
		const { parts, finishReason } = await generateContent(context, modelId, textBody(request))
		const toolCalls = parts
			.flatMap(({ functionCall: call }) => (call?.name ? [{ name: call.name, args: call.args }] : []))
			.map((call, index) => ({ id: `${call.name}_${index}`, ...call }))
		return textResult(
			{
				text: parts.map(({ text }) => textOf(text)).join(''),
				toolCalls,
				stopReason: STOP_REASONS[finishReason] ?? finishReason,
			},
			reason('noText', { api: 'Gemini' }),
		)
	})

function textBody(request: TextRequest): object {
	const { tools, toolChoice, temperature, maxOutputTokens, reasoning } = request
	const functionDeclarations = tools?.map(({ name, description, parameters }) => ({ name, description, parameters }))
	const thinkingConfig = reasoning === 'off' ? { thinkingBudget: 0 } : undefined
	const isConfigured = thinkingConfig || temperature !== undefined || maxOutputTokens !== undefined
	return {
		...toGeminiContents(request),
		generationConfig: isConfigured ? { thinkingConfig, temperature, maxOutputTokens } : undefined,
		tools: functionDeclarations && [{ functionDeclarations }],
		toolConfig: tools && toolChoice && toGeminiToolConfig(toolChoice),
	}
}
