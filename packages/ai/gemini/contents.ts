/*
 * Translates a neutral text request into the shape of Gemini's `generateContent` body. Messages
 * pass through `turnsOf` and become contents with the roles "user" and "model", while the system
 * text travels separately. Tool calls and their results must agree on ids, so both go through
 * `vendorId`.
 */
import type { TextMessage, TextRequest, ToolCall, ToolChoice } from '../contract'
import { parsedIfJson, toBase64 } from '../http'
import { turnsOf } from '../turnsOf'

interface GeminiContent {
	role: 'user' | 'model'
	parts: object[]
}

export function toGeminiContents(request: TextRequest): { contents: GeminiContent[]; systemInstruction?: object } {
	const { prompt, media = [], messages } = request
	// A system message wins over `request.system`, even with empty content, which then leaves the
	// instruction out.
	const system = messages?.find(({ role }) => role === 'system')?.content ?? request.system
	const seen = media.map(({ mimeType, bytes }) => ({ inlineData: { mimeType, data: toBase64(bytes) } }))
	return {
		contents: messages ? turnsOf(messages).map(toContent) : [{ role: 'user', parts: [...seen, { text: prompt }] }],
		systemInstruction: system ? { parts: [{ text: system }] } : undefined,
	}
}

function toContent(turn: TextMessage[]): GeminiContent {
	// Only a tool turn is read in full; for other roles the first message stands for the turn.
	const { role, content, toolCalls = [] } = turn[0]!
	if (role === 'tool') return { role: 'user', parts: turn.map(toFunctionResponse) }
	if (role !== 'assistant') return { role: 'user', parts: [{ text: content }] }
	const text = content ? [{ text: content }] : []
	return { role: 'model', parts: [...text, ...toolCalls.map(toFunctionCall)] }
}

const toFunctionCall = ({ id, name, args, thoughtSignature }: ToolCall): object => ({
	functionCall: { ...vendorId(id, name), name, args },
	thoughtSignature,
})

/**
 * The content `{"a":1}` is passed on as it is, while `[1,2]` becomes `{ result: [1,2] }` and plain
 * words become `{ result: 'words' }`.
 */
function toFunctionResponse({ toolCallId, name = '', content }: TextMessage): object {
	const result = parsedIfJson(content)
	// Gemini only accepts an object here.
	const response = typeof result === 'object' && result !== null && !Array.isArray(result) ? result : { result }
	return { functionResponse: { ...vendorId(toolCallId, name), name, response } }
}

/** The id for a call that came without one, because older models send none. */
export const ownCallId = (name: string, index: number): string => `${name}_${index}`

/** The id that Gemini gave the call. An id from `ownCallId` is left out, because Gemini doesn't know it. */
const vendorId = (id: string | undefined, name: string): { id?: string } => {
	// Rebuilds the id from its own ending. For the name "find", "find_2" gives 2 and matches, so
	// it is left out; "call_abc" gives NaN and is kept.
	const isOwn = id === undefined || id === ownCallId(name, Number(id.slice(name.length + 1)))
	return isOwn ? {} : { id }
}

export function toGeminiToolConfig(choice: ToolChoice): object {
	// A named tool becomes mode "ANY" with one allowed name, which forces a call to that tool.
	const functionCallingConfig =
		typeof choice === 'string' ? { mode: choice.toUpperCase() } : { mode: 'ANY', allowedFunctionNames: [choice.name] }
	return { functionCallingConfig }
}
