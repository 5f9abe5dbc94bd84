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
	/** What the model thought: words, and drafts of pictures. */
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

/** One call, for texts and for images: the parts of the first candidate. Texts may be asked for again, images not. */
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
