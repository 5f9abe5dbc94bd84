import type { TextAdapter, TextRequest, TextResult, ToolCall } from './contract'

type Ask = TextAdapter['generate']

/** `ask` never meets an empty list of tools: vendors refuse those. */
export const textAdapter = (ask: Ask): TextAdapter => ({
	generate: (request) => askForAnAnswer(ask, { ...request, tools: request.tools?.length ? request.tools : undefined }),
})

/**
 * Asks again without a setting that the vendor refuses: some models cannot skip their thinking or take no temperature,
 * and an answer without these wishes is worth more than none.
 */
async function askForAnAnswer(ask: Ask, request: TextRequest): Promise<TextResult> {
	try {
		return await ask(request)
	} catch (error) {
		const accepted = error instanceof Error && withoutRefusedSetting(request, error.message)
		if (!accepted) throw error
		return await askForAnAnswer(ask, accepted)
	}
}

function withoutRefusedSetting(request: TextRequest, refusal: string): TextRequest | undefined {
	// Not every vendor names the member that it does not know.
	if (request.reasoning === 'off' && /thinking|reasoning|HTTP 4(00|22)$/i.test(refusal))
		return { ...request, reasoning: 'on' }
	if (request.temperature !== undefined && /temperature/i.test(refusal)) return { ...request, temperature: undefined }
	return undefined
}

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
