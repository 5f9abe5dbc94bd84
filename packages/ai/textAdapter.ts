import { Failure, isCutOff, reason, type Why, whyOf } from '#shared'
import type { TextAdapter, TextRequest, TextResult, ToolCall } from './contract'
import { VendorRefusal } from './refusals'

type Ask = TextAdapter['generate']

/** Makes an adapter from `ask`. An empty list of tools becomes `undefined`, because some vendors refuse it. */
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
		const accepted = error instanceof Error && withoutRefusedSetting(request, error)
		if (!accepted) throw error
		return await askForAnAnswer(ask, accepted)
	}
}

function withoutRefusedSetting(request: TextRequest, error: Error): TextRequest | undefined {
	const { message } = error
	if (request.reasoning === 'off' && (/thinking|reasoning/i.test(message) || isBareRefusal(error)))
		return { ...request, reasoning: 'on' }
	if (request.temperature !== undefined && /temperature/i.test(message)) return { ...request, temperature: undefined }
	if (request.maxOutputTokens !== undefined && isLimitTooHigh(error)) return { ...request, maxOutputTokens: undefined }
	return undefined
}

/** Whether `maxOutputTokens` seems to be too high for the model, or for the room that the prompt leaves. */
const isLimitTooHigh = (error: Error): boolean =>
	error instanceof VendorRefusal &&
	[400, 422].includes(error.status ?? 0) &&
	/max\w*tokens|completion/i.test(error.message)

/** Whether no message was found in the vendor's refusal, which may mean that it doesn't know a field. */
function isBareRefusal(error: Error): boolean {
	const why = whyOf(error)
	return typeof why === 'object' && why.name === 'refused' && [400, 422].includes(Number(why.gaps?.status))
}

interface TextAnswer {
	text: string
	toolCalls: ToolCall[]
	/** Empty when the vendor gave none. */
	stopReason: string
}

/** Builds the result of a text adapter. Throws if the answer has neither text nor tool calls. */
export function textResult({ text, toolCalls, stopReason }: TextAnswer, whyEmpty: Why): TextResult {
	const result: TextResult = { text: text.trim() }
	// Models that think may reach their limit before they write anything.
	if (!result.text && toolCalls.length === 0)
		throw new Failure(isCutOff(stopReason) ? reason('answerCutOff') : whyEmpty)
	if (toolCalls.length > 0) result.toolCalls = toolCalls
	if (stopReason) result.stopReason = stopReason
	return result
}
