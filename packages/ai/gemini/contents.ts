import type { TextMessage, TextRequest, ToolChoice } from '../contract'
import { parsedIfJson, toBase64 } from '../http'

interface GeminiContent {
	role: 'user' | 'model' | 'function'
	parts: object[]
}

export function toGeminiContents(request: TextRequest): { contents: GeminiContent[]; systemInstruction?: object } {
	const { prompt, media = [], messages } = request
	const system = messages?.find(({ role }) => role === 'system')?.content ?? request.system
	const seen = media.map(({ mimeType, bytes }) => ({ inlineData: { mimeType, data: toBase64(bytes) } }))
	return {
		contents: messages
			? messages.filter(({ role }) => role !== 'system').map(toContent)
			: [{ role: 'user', parts: [...seen, { text: prompt }] }],
		systemInstruction: system ? { parts: [{ text: system }] } : undefined,
	}
}

function toContent({ role, content, toolCalls = [], name }: TextMessage): GeminiContent {
	if (role === 'tool') {
		const result = parsedIfJson(content)
		// The vendor takes records only.
		const response = typeof result === 'object' && result !== null && !Array.isArray(result) ? result : { result }
		return { role: 'function', parts: [{ functionResponse: { name, response } }] }
	}
	if (role === 'user') return { role, parts: [{ text: content }] }
	const text = content ? [{ text: content }] : []
	return { role: 'model', parts: [...text, ...toolCalls.map(({ name, args }) => ({ functionCall: { name, args } }))] }
}

export function toGeminiToolConfig(choice: ToolChoice): object {
	const functionCallingConfig =
		typeof choice === 'string' ? { mode: choice.toUpperCase() } : { mode: 'ANY', allowedFunctionNames: [choice.name] }
	return { functionCallingConfig }
}
