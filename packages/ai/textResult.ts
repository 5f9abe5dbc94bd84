import type { TextResult, ToolCall } from './contract'

interface TextAnswer {
	text: string
	toolCalls: ToolCall[]
	/** Empty when the vendor gave none. */
	stopReason: string
}

/** An answer that says nothing and calls no tool is a failure. */
export function textResult({ text, toolCalls, stopReason }: TextAnswer, emptyMessage: string): TextResult {
	const result: TextResult = { text: text.trim() }
	if (!result.text && toolCalls.length === 0) throw new Error(emptyMessage)
	if (toolCalls.length > 0) result.toolCalls = toolCalls
	if (stopReason) result.stopReason = stopReason
	return result
}

/** What a model or a tool wrote, parsed where it is JSON. */
export function parsedOr(text: string, otherwise: unknown): unknown {
	try {
		return JSON.parse(text)
	} catch {
		return otherwise
	}
}
