import { errorText, mapValues } from '#shared'
import { type AgentTool, fail, type ToolContext, type ToolInput, type ToolResult } from './agentTool'
import { unwrapCanvasDataDeep } from './canvasText'

/** The tools as one caller may use them. */
export interface ToolRunner {
	tools: AgentTool[]
	/**
	 * Never throws. Once the signal fires, nobody waits for the answer, and what the tool does ends. People read by the
	 * client's name who has called.
	 */
	run(name: string, input: unknown, signal: AbortSignal, clientName?: string): Promise<ToolResult>
}

/** Agents also cancel calls that were answered long ago: what such a call has left running goes on. */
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

/** Without the tags in which agents have read what they copy. */
export const inputRecord = (input: unknown): ToolInput =>
	typeof input === 'object' && input !== null ? mapValues(input as ToolInput, unwrapCanvasDataDeep) : {}
