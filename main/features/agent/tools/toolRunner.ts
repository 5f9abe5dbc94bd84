import { errorText, mapValues } from '#shared'
import { type AgentTool, fail, type ToolContext, type ToolInput, type ToolResult } from './agentTool'
import { unwrapCanvasDataDeep } from './canvasText'

/** The tools for one agent, and the way to run them. */
export interface ToolRunner {
	tools: AgentTool[]
	/** Never throws. The signal cancels the call. The user sees `clientName` as the name of an agent outside the app. */
	run(name: string, input: unknown, signal: AbortSignal, clientName?: string): Promise<ToolResult>
}

/**
 * Runs a tool. `signal` cancels it only until it has answered, so that a later interruption doesn't end work that goes
 * on after the answer, such as writing a text.
 */
export async function runTool(
	tool: AgentTool,
	input: ToolInput,
	signal: AbortSignal,
	contextOf: (call: AbortSignal) => ToolContext | Promise<ToolContext>,
): Promise<ToolResult> {
	const call = new AbortController()
	const cancel = () => call.abort(signal.reason)
	if (signal.aborted) cancel()
	signal.addEventListener('abort', cancel)
	try {
		return await tool.run(input, await contextOf(call.signal))
	} catch (error) {
		return fail(errorText(error))
	} finally {
		signal.removeEventListener('abort', cancel)
	}
}

export const unknownTool = (name: string): ToolResult => fail(`unknown tool "${name}"`)

/** The input without the tags around canvas texts, which agents copy together with the text. */
export const inputRecord = (input: unknown): ToolInput =>
	typeof input === 'object' && input !== null ? mapValues(input as ToolInput, unwrapCanvasDataDeep) : {}
