import { reason, withDetail } from '#shared'
import type { ProviderContext } from '../contract'
import { type ErrorAnswer, fetchWithRetry, jsonPost, listOf, readJson, textOf, vendorError } from '../http'
import { geminiBase } from './baseUrl'

interface ContentAnswer extends ErrorAnswer {
	candidates: { content?: { parts?: GeminiPart[] }; finishReason?: string }[]
	promptFeedback: { blockReason?: string }
}

interface GeminiPart {
	text?: string
	functionCall?: { id?: string; name?: string; args?: unknown }
	thoughtSignature?: string
	inlineData?: InlineData
	inline_data?: InlineData
}

interface InlineData {
	mimeType?: string
	mime_type?: string
	data?: string
}

/** One call, for texts and for images: the parts of the first candidate. */
export async function generateContent(context: ProviderContext, modelId: string, body: object) {
	const request = jsonPost(context, { 'x-goog-api-key': context.apiKey }, body)
	const response = await fetchWithRetry(`${geminiBase(context)}/models/${modelId}:generateContent`, request)
	const answer = await readJson<ContentAnswer>(response)
	if (!response.ok) throw vendorError(answer, reason('refused', { api: 'Gemini', status: response.status }))
	const blockReason = answer.promptFeedback?.blockReason
	if (blockReason) throw new Error(withDetail(reason('blocked', { api: 'Gemini' }), blockReason))
	const candidate = listOf(answer.candidates)[0]
	return { parts: listOf(candidate?.content?.parts), finishReason: textOf(candidate?.finishReason) }
}
