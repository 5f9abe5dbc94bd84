import { reason } from '#shared'
import type { ProviderContext } from '../contract'
import { type ErrorAnswer, jsonPost, listOf, readJson, stringOf } from '../http'
import { geminiBase } from './baseUrl'
import { blocked, geminiRefusal } from './refusal'

interface ContentAnswer extends ErrorAnswer {
	candidates: { content?: { parts?: GeminiPart[] }; finishReason?: string }[]
	promptFeedback: { blockReason?: string }
	usageMetadata: { promptTokenCount?: number; thoughtsTokenCount?: number }
}

interface GeminiPart {
	text?: string
	/** `true` for the model's thoughts, which may include drafts of pictures. */
	thought?: boolean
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

/**
 * Asks for a text or a picture, and returns the parts of the first candidate. `post` may repeat the request for a text,
 * but never for a picture.
 */
export async function generateContent(
	context: ProviderContext,
	modelId: string,
	body: object,
	post: (url: string, request: RequestInit) => Promise<Response>,
) {
	const request = jsonPost(context, { 'x-goog-api-key': context.apiKey }, body)
	const response = await post(`${geminiBase(context)}/models/${modelId}:generateContent`, request)
	const answer = await readJson<ContentAnswer>(response)
	if (!response.ok)
		throw geminiRefusal(context, response, answer, reason('refused', { api: 'Gemini', status: response.status }))
	const blockReason = answer.promptFeedback?.blockReason
	if (blockReason) throw blocked(blockReason)
	const candidate = listOf(answer.candidates)[0]
	return {
		parts: listOf(candidate?.content?.parts).filter(({ thought }) => !thought),
		finishReason: stringOf(candidate?.finishReason),
		usage: answer.usageMetadata ?? {},
	}
}
